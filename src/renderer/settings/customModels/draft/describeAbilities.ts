import { t } from '../../../i18n'
import type { CustomModelDraft } from './modelDraft'

/** What is set of a model's capabilities, in a line. */
export const describeAbilities = (row: CustomModelDraft): string =>
  [
    row.contextWindow && `${t('settings.model.contextWindow')} ${row.contextWindow}`,
    row.maxTokens && `${t('settings.model.maxOutput')} ${row.maxTokens}`,
    row.image && t('settings.model.inputImage'),
    row.reasoningEfforts.length > 0 && t('settings.model.reasoning'),
  ]
    .filter(Boolean)
    .join(' · ')
