/*
 * Fetches prompts by key and keeps them in memory. A call is answered from the kept prompts, then
 * from a request already under way, and only then by a new one. Failures are logged and give an
 * empty string, so callers never have to catch.
 */
import { log } from '../text/hostLog'

/** Prompts that the backend adds to a conversation's own; without them it does as well. */
export function createSystemPrompts() {
  const prompts = new Map<string, string>()
  const lookups = new Map<string, Promise<string>>()

  async function lookUp(key: string): Promise<string> {
    try {
      const path = '/scrivell/v1/qf/config'
      const label = `获取QF配置[${key}]`
      const ask = window.AuthUtils!.zobrinRequest!
      const reply = await ask(path, { conf_key: key }, 'GET', true, label)
      const prompt = typeof reply?.conf_value === 'string' ? reply.conf_value : ''
      // An empty prompt is kept too; a failed request is not, so the next call asks again.
      prompts.set(key, prompt)
      log(`[QfApi] QF配置加载完成 ${key} length=${prompt.length}`)
      return prompt
    } catch (error) {
      log(`[QfApi] QF配置加载失败 ${key}: ${(error as Error).message}`)
      return ''
    }
  }

  return {
    async getDefaultSystemPrompt(key: string): Promise<string> {
      const known = prompts.get(key) ?? lookups.get(key)
      // Compared with undefined because a kept empty string is an answer as well.
      if (known !== undefined) return known
      const lookup = lookUp(key).finally(() => {
        // After a clearing, a newer request may stand under this key; an older one that ends must
        // not remove it.
        if (lookups.get(key) === lookup) lookups.delete(key)
      })
      lookups.set(key, lookup)
      return lookup
    },
    /** For another account, and for whoever wants to ask anew. */
    clearDefaultSystemPromptCache(key?: string): void {
      for (const map of [prompts, lookups])
        if (key === undefined) map.clear()
        else map.delete(key)
    },
  }
}
