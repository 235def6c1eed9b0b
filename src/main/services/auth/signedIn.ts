import { readAuthStore } from './authStore'

type Fields = Record<string, unknown> | undefined

const entry = (key: string) => readAuthStore()[key] as Fields

/** The first present field counts, and only unless it is empty. */
const firstPresent = (record: Fields, names: string[]) =>
  names.map((name) => record?.[name]).find((value) => value != null)

/** Empty when nobody is signed in; asked anew each time, since the user can change. */
export const getCurrentToken = () => String(entry('qf_authData')?.token ?? '')

/** An expired sign-in keeps its user, who finds everything again after the next one. */
export function getCurrentUserId(): string {
  const signedIn = entry('qf_authData')?.userInfo as Fields
  const id = firstPresent(signedIn, ['userId', 'UserId', 'user_id'])
  if (id != null && id !== '') return String(id)
  return String(firstPresent(entry('qf_userInfo'), ['user_id', 'userId', 'UserId']) || '')
}

/** The backend's record of that user, never one that somebody else left behind. */
export function getCurrentUserRecord(): Record<string, unknown> {
  const record = entry('qf_userInfo')
  const id = firstPresent(record, ['user_id', 'userId', 'UserId'])
  return record && (id == null || String(id) === getCurrentUserId()) ? record : {}
}

/** As logs name the user. */
export const getLoggedUserId = () =>
  String(firstPresent(getCurrentUserRecord(), ['UserId', 'user_id']) ?? '')
