/** The settings belong to the installation: every account of the machine shares them. */
export const SETTINGS_KEY = 'qf_settings'

/** A sign-in of the coding agent; its user id alone makes a user signed in. */
export interface SpindrelUser {
  userId: string
  userName?: string
  userNickname?: string
  enterprise?: string
}

/** The record as it was stored, by whichever version; empty when there is none or it can't be read. */
export function readStoredSettings(): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(localStorage.getItem(SETTINGS_KEY) ?? '')
    return typeof value === 'object' && value ? (value as Record<string, unknown>) : {}
  } catch {
    return {}
  }
}

export function readSpindrelUser(): SpindrelUser | undefined {
  const user = readStoredSettings().spindrelUser as SpindrelUser | undefined
  return user?.userId ? user : undefined
}
