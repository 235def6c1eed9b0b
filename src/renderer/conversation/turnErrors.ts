import { createTurnErrorChain } from '../../shared/errors/turn'
import type { TurnErrorDeps } from '../../shared/errors/turn'
import { t } from '../i18n'
import { useToolbarStore } from '../models/useToolbarStore'

export const turnErrorDeps: TurnErrorDeps = {
  t,
  cloudModels() {
    const { modelGroups, selectedModel } = useToolbarStore()
    const models = modelGroups.value.flatMap(({ items }) => items)
    return { models, selectedId: selectedModel.value }
  },
}

/** Decides for every conversation of the page what a failed turn shows. */
export const turnErrors = createTurnErrorChain(turnErrorDeps)
