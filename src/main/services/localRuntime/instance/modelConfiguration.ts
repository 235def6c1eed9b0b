import type { ZuvCalls } from '../../../../shared/localRuntime'
import type { CallRpc } from '../sessions/zuvSession'
import type { SettingsCall } from '../settings/records'
import { createZuvModels } from '../settings/zuvModels'
import { createZuvSettings } from '../settings/zuvSettings'

/** What the runtime is asked and told about models and the services behind them. */
export function createModelConfiguration(callRpc: CallRpc) {
  const call: SettingsCall = (method, args) => callRpc(method as keyof ZuvCalls, args as never)
  const { describe, mutate, describeCredentials, setCredential } = createZuvSettings(call)
  return {
    describeSettings: describe,
    mutateSettings: mutate,
    describeCredentials,
    setCredential,
    ...createZuvModels(call),
  }
}
