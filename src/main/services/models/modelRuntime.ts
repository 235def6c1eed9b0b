import type { ZuvRuntimeInstance } from '../localRuntime/instance/zuvRuntimeInstance'

/** What is asked of the local runtime to look after the user's model services. */
export type ModelRuntime = Pick<
  ZuvRuntimeInstance,
  | 'describeSettings'
  | 'mutateSettings'
  | 'describeCredentials'
  | 'listProviders'
  | 'syncCustomCredentials'
  | 'withModelConfiguration'
>
