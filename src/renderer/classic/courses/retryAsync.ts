import { messageOf } from '../../../shared/messageOf'
import { wait } from '../../../shared/wait'
import { say } from './say'

const MAX_UPLOAD_RETRIES = 3
const RETRY_BASE_DELAY_MS = 300

/** Tries a step again while it throws, each time after a longer wait; the last failure is the caller's. */
export async function retryAsync<T>(step: () => Promise<T>, tag: string): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step()
    } catch (error) {
      if (attempt === MAX_UPLOAD_RETRIES) {
        say(`${tag} 已达最大重试次数 ${MAX_UPLOAD_RETRIES}，放弃: ${messageOf(error)}`)
        throw error
      }
      const delay = RETRY_BASE_DELAY_MS * 3 ** (attempt - 1)
      const tries = `${attempt}/${MAX_UPLOAD_RETRIES}`
      say(`${tag} 第 ${tries} 次失败，${delay}ms 后重试: ${messageOf(error)}`)
      await wait(delay)
    }
  }
}
