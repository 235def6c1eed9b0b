import type { AuthData } from '../../../shared/auth'
import { pageStore } from '../storage/pageStore'
import { log } from '../text/hostLog'
import { ANONYMOUS_ID_KEY, createAnonymousId } from './anonymousId'
import { hostStore } from './hostStore'
import { AUTH_KEY, isValid, USER_KEY } from './mirrors'

const restored = (key: string) => log(`[Auth] 已从主进程 auth-store 恢复 ${key}`)

async function restoreRecord(key: string, isUsable: (value: any) => boolean): Promise<void> {
  if (pageStore.read(key)) return
  const value = await window.api.authStoreGet(key)
  if (!isUsable(value)) return
  pageStore.write(key, JSON.stringify(value))
  restored(key)
}

async function agreeOnAnonymousId(): Promise<void> {
  const kept = await window.api.authStoreGet(ANONYMOUS_ID_KEY)
  const own = pageStore.read(ANONYMOUS_ID_KEY)
  if (own && !kept) {
    hostStore.keep(ANONYMOUS_ID_KEY, own)
    log('[Auth] 补写 qf_random_id 到主进程 auth-store')
  } else if (!own && kept && typeof kept === 'string') {
    pageStore.write(ANONYMOUS_ID_KEY, kept)
    restored(ANONYMOUS_ID_KEY)
  } else if (!own) log(`[Auth] 首次启动，生成匿名 ID 并持久化: ${createAnonymousId()}`)
}

/** Page storage may be lost between two starts; what the host kept comes back before anybody reads it. */
export async function hydrateAuthFromStore(): Promise<void> {
  if (!window.api?.authStoreGet) return
  try {
    await restoreRecord(AUTH_KEY, (value: AuthData | null) => isValid(value))
    await restoreRecord(USER_KEY, Boolean)
    await agreeOnAnonymousId()
  } catch (error) {
    log(`[Auth] hydrate 失败（忽略）: ${(error as Error).message}`)
  }
}
