import { pageStore } from '../storage/pageStore'
import { log } from '../text/hostLog'
import { ANONYMOUS_ID_KEY, createAnonymousId } from './anonymousId'
import { hostStore } from './hostStore'

async function agreeOnAnonymousId(): Promise<void> {
  const kept = await window.api.authStoreGet(ANONYMOUS_ID_KEY)
  const own = pageStore.read(ANONYMOUS_ID_KEY)
  if (own && !kept) {
    hostStore.keep(ANONYMOUS_ID_KEY, own)
    log('[Auth] 补写 qf_random_id 到主进程 auth-store')
  } else if (!own && kept && typeof kept === 'string') {
    pageStore.write(ANONYMOUS_ID_KEY, kept)
    log(`[Auth] 已从主进程 auth-store 恢复 ${ANONYMOUS_ID_KEY}`)
  } else if (!own) log(`[Auth] 首次启动，生成匿名 ID 并持久化: ${createAnonymousId()}`)
}

/** Page storage may be lost between two starts. The sign-in itself the page has taken from the host already. */
export async function hydrateAuthFromStore(): Promise<void> {
  if (!window.api?.authStoreGet) return
  try {
    await agreeOnAnonymousId()
  } catch (error) {
    log(`[Auth] hydrate 失败（忽略）: ${(error as Error).message}`)
  }
}
