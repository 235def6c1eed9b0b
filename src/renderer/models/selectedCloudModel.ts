import { defaultPreference } from '../preferences/defaultPreference'

/** Chosen as long as nobody has chosen. */
export const DEFAULT_MODEL_ID = 'kimi-k2.6'

const KEY = 'qf_cloud_agent_selected_model'
const SESSION_KEY = `${KEY}_session`

/** Storage that is full or forbidden never stops a choice. */
function attempt<T>(step: () => T): T | undefined {
  try {
    return step()
  } catch {
    return undefined
  }
}

/** Undefined when nobody has chosen. */
export const readPersistedModelId = (): string | undefined =>
  attempt(() => localStorage.getItem(KEY)) ||
  attempt(() => sessionStorage.getItem(SESSION_KEY)) ||
  undefined

export function persistModelId(model: string): void {
  attempt(() => localStorage.setItem(KEY, model))
  attempt(() => sessionStorage.setItem(SESSION_KEY, model))
  defaultPreference.setModel('cloud', model)
}

export function forgetModelId(): void {
  attempt(() => localStorage.removeItem(KEY))
  attempt(() => sessionStorage.removeItem(SESSION_KEY))
  defaultPreference.setModel('cloud', '')
}
