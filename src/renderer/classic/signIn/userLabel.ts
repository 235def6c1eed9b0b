import type { UserRecord } from './mirrors'

/** Administrator, creator and teacher. */
const TEACHER_ROLE_IDS = new Set([1, 2, 11])

/** A usable label wins over the role's number. */
export function resolveUserLabel(info?: UserRecord | null): 'teacher' | 'student' {
  const label = info?.user_label || info?.UserLabel
  if (label === 'teacher' || label === 'student') return label
  const role = info?.role_id ?? info?.RoleId
  const isGiven = typeof role === 'number' || (typeof role === 'string' && role !== '')
  return isGiven && TEACHER_ROLE_IDS.has(Number(role)) ? 'teacher' : 'student'
}
