/*
 * Builds the one-line summary of a batch: first the counts by state, then the name and reason of
 * each failure.
 */
import { t } from '../../i18n'
import type { OperationResult } from './skillOperations'

export type BatchResult = Array<OperationResult & { name: string }>

const PARTS = { ok: 'batchSuccess', skipped: 'batchSkipped', failed: 'batchFailed' } as const

/** How many went well, and why the others didn't. */
export function describeBatchResult(results: BatchResult, action: string): string {
  // The order of PARTS is the order in the text. A state that nobody is in gives an empty array,
  // which flatMap drops, so no part says 0.
  const counts = Object.entries(PARTS).flatMap(([state, text]) => {
    const count = results.filter((result) => result.state === state).length
    return count > 0 ? t(`skills.installed.${text}`, { action, count }) : []
  })
  const details = results
    .filter(({ state }) => state === 'failed')
    .map(({ name, reason }) => t('skills.installed.batchDetail', { name, reason }))
  return [counts.join(t('skills.installed.comma')), ...details].join(
    t('skills.installed.semicolon'),
  )
}
