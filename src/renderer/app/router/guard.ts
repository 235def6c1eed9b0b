import type { RouteLocationNormalized } from 'vue-router'
import { useLegacyBridge } from '../../classic/bridge/legacyBridge'
import { pageNamed } from '../pages'

export const nameOf = ({ name }: RouteLocationNormalized) => (typeof name === 'string' ? name : '')

/** Signed out one sees the sign-in pages alone, signed in everything else. */
export function guard(target: RouteLocationNormalized) {
  const isLoggedIn = useLegacyBridge().auth.isLoggedIn()
  const isForSignedOut = pageNamed(nameOf(target))?.isSignedOut === true
  if (isLoggedIn !== isForSignedOut) return true
  return { name: isLoggedIn ? 'home' : 'login' }
}
