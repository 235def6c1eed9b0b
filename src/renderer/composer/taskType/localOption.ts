/** What is known of the runtime on this machine, and of its models. */
export interface LocalState {
  available: boolean
  recoverable: boolean
  preparing: boolean
  hasNoModel: boolean
}

export type LocalAction = 'settings' | 'cloud' | 'retry'

/** How the menu offers tasks on this machine. All texts are keys of "chat.taskType". */
export interface LocalOption {
  disabled?: true
  description: string
  tooltip: string
  /** A way out, for what stands in the way. */
  action?: LocalAction
  actionLabel?: string
  hint?: string
}

export function describeLocalOption(state: LocalState): LocalOption {
  if (state.available)
    return state.hasNoModel
      ? {
          description: 'noLocalModel',
          tooltip: 'localHint',
          hint: 'noModelHint',
          action: 'settings',
          actionLabel: 'goSettings',
        }
      : { description: 'localDesc', tooltip: 'localHint' }
  if (state.preparing)
    return {
      description: 'localRuntimePreparing',
      tooltip: 'localRuntimePreparingHint',
      hint: 'localRuntimePreparingHint',
      action: 'cloud',
      actionLabel: 'useCloudNow',
    }
  if (state.recoverable)
    return {
      description: 'localUnavailable',
      tooltip: 'localHint',
      hint: 'localRuntimeRetryHint',
      action: 'retry',
      actionLabel: 'retryRuntime',
    }
  return { disabled: true, description: 'localUnavailable', tooltip: 'localUnavailable' }
}
