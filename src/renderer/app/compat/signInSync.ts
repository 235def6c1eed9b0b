import { useUserStore } from '../../account/useUserStore'
import {
  asAuthEntry,
  buildUserMarker,
  extractToken,
  joinUserRecords,
  userIdOf,
} from '../../account/authEntry'
import { legacyEventBus, legacyEvents } from './legacyEventBus'
import { writePageMirror } from './pageMirror'
import { syncSceneSkillsOnReady } from './sceneSkills'

type Entry = Record<string, unknown>

const stateOf = ({ isLoggedIn, userInfo }: ReturnType<typeof useUserStore>) => ({
  isLoggedIn,
  marker: buildUserMarker(userInfo ?? undefined),
})

function announceChange(before: ReturnType<typeof stateOf>): void {
  const { isLoggedIn, marker } = stateOf(useUserStore())
  if (!isLoggedIn) {
    if (before.isLoggedIn) legacyEventBus.emit(legacyEvents.AUTH_LOGOUT)
    return
  }
  const isSwitch = before.isLoggedIn && before.marker && marker && before.marker !== marker
  if (before.isLoggedIn && !isSwitch) return
  legacyEventBus.emit(isSwitch ? legacyEvents.USER_SWITCHED : legacyEvents.AUTH_LOGIN)
  syncSceneSkillsOnReady()
}

/** The page's one place that takes a sign-in over: for its own store and for the classic scripts. */
function takeSignIn(auth?: Entry, record?: Entry, announce = true): void {
  const user = useUserStore()
  const before = stateOf(user)
  const known = joinUserRecords(auth, record)
  // The host still asks who it is: until then, page storage would be everybody's.
  const token = String(userIdOf(known) ?? '') && extractToken(auth)
  const info = token ? known : undefined
  // First what the others read, since they hear of the change from the store.
  writePageMirror(token, auth?.expire, info)
  user.setUser(info ?? null, token)
  if (announce) announceChange(before)
}

export const forgetSignIn = () => takeSignIn()

/** Brings the page up to date with the host. Answers come in the order of the questions. */
export async function syncAuthData(announce = true): Promise<void> {
  if (!window.api?.authStoreGet) return
  try {
    const entries = ['qf_authData', 'qf_userInfo'].map((key) => window.api.authStoreGet(key))
    const [auth, record] = await Promise.all(entries)
    takeSignIn(asAuthEntry(auth), asAuthEntry(record), announce)
  } catch (error) {
    console.warn('[LegacyCompat] 读取 qf_authData 失败:', error)
  }
}
