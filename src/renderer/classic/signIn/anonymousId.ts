import { ANONYMOUS_TOKEN_PREFIX } from '../../../shared/constants'
import { pageStore } from '../storage/pageStore'
import { hostStore } from './hostStore'

export const ANONYMOUS_ID_KEY = 'qf_random_id'

/** Belongs to the device, so both sides keep it. */
export function createAnonymousId(): string {
  const id = Math.random().toString(36).slice(2, 14) + Date.now().toString(36)
  pageStore.write(ANONYMOUS_ID_KEY, id)
  hostStore.keep(ANONYMOUS_ID_KEY, id)
  return id
}

/** The token of a device on which nobody is signed in. */
export const generateFakeId = (): string =>
  ANONYMOUS_TOKEN_PREFIX + (pageStore.read(ANONYMOUS_ID_KEY) || createAnonymousId())
