import type { ErrorAction, ErrorActionType, TurnErrorDeps } from './types'

const LABEL_KEYS: Record<ErrorActionType, string> = {
  retry: 'chat.errorAction.retry',
  rebuild_sandbox: 'chat.errorAction.rebuildSandbox',
  switch_model: 'chat.errorAction.switchModel',
  model_settings: 'chat.errorAction.modelSettings',
  config_key: 'chat.errorAction.relogin',
  back: 'chat.errorAction.back',
  reconnect: 'chat.errorAction.reconnect',
}

const defaultActionLabel = (t: TurnErrorDeps['t'], type: ErrorActionType): string =>
  LABEL_KEYS[type] ? t(LABEL_KEYS[type]) : type

export const actionOf = (t: TurnErrorDeps['t'], type: ErrorActionType): ErrorAction => ({
  type,
  label: defaultActionLabel(t, type),
})
