import type { LocalModelsReason } from '../../models/localModels'

interface LocalSetup {
  /** Instead of a model's name. All texts are keys of "chat.input". */
  label: string
  title: string
  description: string
  action?: 'settings' | 'retry'
  actionLabel?: string
}

/** Why no local model can be chosen, and the way out. */
export const LOCAL_SETUP: Record<Exclude<LocalModelsReason, ''>, LocalSetup> = {
  preparing: {
    label: 'localRuntimePreparing',
    title: 'localRuntimePreparingTitle',
    description: 'localRuntimePreparingDesc',
  },
  empty: {
    label: 'localModelNotConfigured',
    title: 'localModelSetupTitle',
    description: 'localModelSetupDesc',
    action: 'settings',
    actionLabel: 'goConfigure',
  },
  nomodel: {
    label: 'localModelInactive',
    title: 'localModelInactiveTitle',
    description: 'localModelInactiveDesc',
    action: 'settings',
    actionLabel: 'goCheck',
  },
  host: {
    label: 'localRuntimeNotReady',
    title: 'localRuntimeSetupTitle',
    description: 'localRuntimeSetupDesc',
    action: 'retry',
    actionLabel: 'retry',
  },
}
