import type { ErrorCategory } from '../errorCategory'
import type { ModelTrouble } from '../modelTrouble'
import { actionOf } from './actions'
import { resolveRawReasonText } from './rawReason'
import { endedWell, pickTpmRawText } from './sources'
import type { ErrorActionType, TurnErrorContext, TurnErrorDeps, TurnErrorHandler } from './types'

interface Shown {
  text: string
  /** Where the model isn't the user's own, and nothing in the settings would help. */
  cloudText?: string
  category: ErrorCategory
  actions?: ErrorActionType[]
  /** The service's words would add nothing, or repeat a key. */
  hidesWords?: true
}

const RETRY: ErrorActionType[] = ['retry']
const RETRY_OR_MEND: ErrorActionType[] = ['retry', 'model_settings']

/** A name is that of the handler that says the same where only words tell of the trouble. */
const SHOWN: Record<ModelTrouble, Shown | string> = {
  too_long: 'contextLength',
  unpaid: 'quotaExhausted',
  rate_limited: { text: 'modelAskedTooOften', category: 'rate_limit' },
  busy: { text: 'modelUnavailable', category: 'internal_error' },
  wrong_key: {
    text: 'modelKeyRefused',
    cloudText: 'modelUnavailable',
    category: 'api_key_invalid',
    actions: RETRY_OR_MEND,
    hidesWords: true,
  },
  unknown_model: {
    text: 'modelUnknown',
    cloudText: 'modelUnavailable',
    category: 'unknown',
    actions: RETRY_OR_MEND,
  },
  no_tools: { text: 'modelWithoutTools', category: 'unknown' },
  no_pictures: {
    text: 'modelImageUnsupported',
    category: 'unknown',
    actions: RETRY_OR_MEND,
    hidesWords: true,
  },
  content_refused: { text: 'contentReviewSuffix', category: 'content_refusal', actions: [] },
  unreachable: {
    text: 'modelUnreachable',
    cloudText: 'modelUnavailable',
    category: 'connection_closed',
    actions: RETRY_OR_MEND,
  },
  broken_off: { text: 'answerBrokenOff', category: 'connection_closed' },
  // Often its address is wrong.
  unclear: { text: 'modelRefused', category: 'unknown', actions: RETRY_OR_MEND },
}

function shownFor(context: TurnErrorContext): Shown | string | undefined {
  const { trouble } = context
  if (trouble === 'rate_limited' && pickTpmRawText(context)) return 'tpmLimit'
  return trouble && SHOWN[trouble]
}

/** Shows what the agent itself knows of its model's refusal, so that nothing is guessed from the words. */
export function modelHandler({ t }: TurnErrorDeps, byWords: TurnErrorHandler[]): TurnErrorHandler {
  return {
    name: 'model',
    // What was done before stays.
    strategy: 'append-if-empty',
    match: (context) => !endedWell(context) && shownFor(context) !== undefined,
    describe(context) {
      const shown = shownFor(context)!
      const words = resolveRawReasonText(context.lastErrorMessage)
      if (typeof shown === 'string') {
        const told = byWords.find(({ name }) => name === shown)!.describe(context)
        // The others have the words in their text.
        return shown === 'contextLength' ? { ...told, detail: words } : told
      }
      const { text, cloudText = text, category, actions = RETRY, hidesWords } = shown
      const isOwn = context.provider === 'local'
      const offered = actions.filter((type) => isOwn || type !== 'model_settings')
      return {
        message: t(`chat.errors.${isOwn ? text : cloudText}`),
        detail: hidesWords ? '' : words,
        code: context.trouble!,
        actions: offered.map((type) => actionOf(t, type)),
        error_category: category,
        log_level: 'warn',
      }
    },
  }
}
