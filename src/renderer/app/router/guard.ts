import type { RouteLocationNormalized } from 'vue-router'
import { useLegacyBridge } from '../legacyBridge'
import { AUTH_ROUTE_NAMES } from './routes'

export const nameOf = ({ name }: RouteLocationNormalized) => (typeof name === 'string' ? name : '')

/** Signed out one sees the sign-in pages alone, signed in everything else. */
export function guard(target: RouteLocationNormalized) {
  const isLoggedIn = useLegacyBridge().auth.isLoggedIn()
  if (isLoggedIn !== AUTH_ROUTE_NAMES.has(nameOf(target))) return true
  return { name: isLoggedIn ? 'home' : 'login' }
}
