import { createTurnErrorChain } from '../../shared/errors/turn'
import type { TurnErrorDeps } from '../../shared/errors/turn'
import { t } from '../i18n'

export const turnErrorDeps: TurnErrorDeps = {
  t,
  // Without a list of models no other one is offered.
  cloudModels: () => ({ models: [], selectedId: '' }),
}

/** Decides for every conversation of the page what a failed turn shows. */
export const turnErrors = createTurnErrorChain(turnErrorDeps)
