import { pageStore } from './pageStore'

/** Whose data are read and written now: the signed-in user's, else this device's. */
export function readScopeId(): string {
  try {
    const userId = window.AuthUtils?.loadUserInfo()?.user_id
    if (userId !== undefined && userId !== null && String(userId) !== '') return String(userId)
  } catch {}
  return `anon_${pageStore.read('qf_random_id') || 'default'}`
}

export const ANONYMOUS_SCOPE = 'anon_'
export const SCOPE_PREFIX = 'qf_u:'

export const scopedKey = (scope: string, logicalKey: string) =>
  `${SCOPE_PREFIX}${scope}:${logicalKey}`
