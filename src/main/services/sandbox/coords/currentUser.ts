import { readAuthStore } from '../../auth/authStore'

type Fields = Record<string, unknown> | undefined

/** The first present field counts, and only unless it is empty. */
const firstPresent = (record: Fields, names: string[]) =>
  names.map((name) => record?.[name]).find((value) => value != null)

/** Empty when nobody is signed in; read afresh on every call, since the user can change. */
export function getCurrentUserId(): string {
  const store = readAuthStore() as Record<string, Fields>
  const signedIn = store.qf_authData?.userInfo as Fields
  const id = firstPresent(signedIn, ['userId', 'UserId', 'user_id'])
  if (id != null && id !== '') return String(id)
  return String(firstPresent(store.qf_userInfo, ['user_id', 'userId', 'UserId']) || '')
}
