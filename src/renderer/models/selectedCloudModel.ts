/*
 * Keeps the id of the chosen cloud model in two stores and passes it on to the default preference.
 * Writing and forgetting touch the same three places; a read asks the page's store first, then the
 * window's.
 */
import { pageStore, windowStore } from '../classic/storage/pageStore'
import { defaultPreference } from '../preferences/defaultPreference'

/** Chosen as long as nobody has chosen. */
export const DEFAULT_MODEL_ID = 'kimi-k2.6'

const KEY = 'qf_cloud_agent_selected_model'
const SESSION_KEY = `${KEY}_session`

/** Undefined when nobody has chosen. */
export const readPersistedModelId = (): string | undefined =>
  pageStore.read(KEY) || windowStore.read(SESSION_KEY) || undefined

export function persistModelId(model: string): void {
  pageStore.write(KEY, model)
  windowStore.write(SESSION_KEY, model)
  defaultPreference.setModel('cloud', model)
}

export function forgetModelId(): void {
  pageStore.remove(KEY)
  windowStore.remove(SESSION_KEY)
  defaultPreference.setModel('cloud', '')
}
