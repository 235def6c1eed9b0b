import { resolveApiBaseUrl } from './sendToBackend'

/** Part of the name of every host that a test backend runs on. */
export const TEST_ENV_HOST_MARKER = 'apitest'

/** By which the codes of experts differ. */
export const getCurrentEnv = (): Promise<'test' | 'prod'> =>
  resolveApiBaseUrl().then(
    (address) => (address.includes(TEST_ENV_HOST_MARKER) ? 'test' : 'prod'),
    () => 'prod',
  )
