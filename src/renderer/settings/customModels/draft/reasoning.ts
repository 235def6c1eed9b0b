import { REASONING_LEVELS } from '../../../../shared/customModels'
import { t } from '../../../i18n'
import type { CustomModelDraft } from './modelDraft'

const REASONING_INITIAL_LEVELS = ['off', 'low', 'medium', 'high']
const LEVELS: readonly string[] = REASONING_LEVELS

/** Services mostly call the levels as we do; "off" needs no value. */
export const reasoningDefault = (level: string) => (level === 'off' ? '' : level)

const reasoningAccepted = (level: string, wire?: string) => level === 'off' || Boolean(wire)

export function toggleReasoning(row: CustomModelDraft): void {
  row.reasoningEfforts = row.reasoningEfforts.length > 0 ? [] : [...REASONING_INITIAL_LEVELS]
  for (const level of row.reasoningEfforts) row.reasoningWires[level] = reasoningDefault(level)
}

/** The next level above those that the model has, or else the lowest that it lacks. */
function nextReasoningLevel({ reasoningEfforts: used }: CustomModelDraft): string | undefined {
  const highest = Math.max(...used.map((level) => LEVELS.indexOf(level)))
  const free = LEVELS.filter((level) => !used.includes(level))
  return free.find((level) => LEVELS.indexOf(level) > highest) ?? free[0]
}

export const canAddReasoningLevel = (row: CustomModelDraft) => nextReasoningLevel(row) !== undefined

export function addReasoningLevel(row: CustomModelDraft): void {
  const level = nextReasoningLevel(row)
  if (!level) return
  row.reasoningEfforts.push(level)
  row.reasoningWires[level] = reasoningDefault(level)
}

/** A value of the user's own goes along with the level; one that only repeats its name does not. */
export function changeReasoningLevel(row: CustomModelDraft, from: string, to: string): void {
  const wire = row.reasoningWires[from]
  const isOwn = wire && wire !== from && from !== 'off' && to !== 'off'
  row.reasoningEfforts = row.reasoningEfforts.map((level) => (level === from ? to : level))
  row.reasoningWires[to] = isOwn ? wire : reasoningDefault(to)
}

/** What a level can be turned into: itself, and all that the model doesn't have yet. */
export function reasoningChoices({ reasoningEfforts }: CustomModelDraft, own: string): string[] {
  const known = LEVELS.filter((level) => level === own || !reasoningEfforts.includes(level))
  return known.includes(own) ? known : [own, ...known]
}

export function reasoningError({ reasoningEfforts, reasoningWires }: CustomModelDraft): string {
  if (reasoningEfforts.some((level) => !reasoningAccepted(level, reasoningWires[level])))
    return t('settings.model.reasoningValueRequired')
  return reasoningEfforts.join() === 'off' ? t('settings.model.reasoningLevelRequired') : ''
}
