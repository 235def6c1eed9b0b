/*
 * Turns the result of a sandbox sync into a notice about one skill. Reasons for not sending
 * anything are handled first, then the backend's status picks the wording, with success kept for a
 * skill that was applied and not skipped.
 */
import { t } from '../../i18n'
import type { SkillSyncResult } from './syncSkillsToRuntime'

export interface SyncHint {
  type: 'success' | 'warning'
  /** Empty when there is nothing to say. */
  message: string
}

const warning = (message: string): SyncHint => ({ type: 'warning', message })

/** What became of one skill in the sandbox. */
export function describeSkillSyncResult(
  name: string,
  { skippedReason, status, failedReason, skippedSlugs, unavailableSlugs }: SkillSyncResult,
  slug: string,
): SyncHint {
  if (skippedReason === 'no-sandbox') return warning(t('skills.delivery.noSandbox', { name }))
  // Other skip reasons, such as 'already-installed', need no notice.
  if (skippedReason) return { type: 'success', message: '' }
  const isBlamed = unavailableSlugs.includes(slug) || skippedSlugs.includes(slug)
  if (status === 'APPLIED')
    return isBlamed
      ? warning(t('skills.delivery.unresolved', { name, slug }))
      : { type: 'success', message: t('skills.delivery.installed', { name }) }
  if (status === 'NOTHING_TO_APPLY')
    return warning(
      skippedSlugs.length > 0
        ? t('skills.delivery.skipped', { name, slugs: skippedSlugs.join('、') })
        : t('skills.delivery.unavailable', { name }),
    )
  const text = status === 'APPLY_FAILED' ? 'applyFailed' : 'unknown'
  // An empty reason adds nothing to the key: 'full' leads to `applyFailedReason`, an empty text to
  // `applyFailed`.
  const key = `skills.delivery.${text}${failedReason && 'Reason'}`
  return warning(t(key, { name, reason: failedReason }))
}
