/*
 * Gives a failed cloud removal its toast type, a full message and a shorter reason to put into
 * another message. An unfinished cleanup is a warning, the other cases are errors, and an empty
 * reason is replaced by the text for an unknown error.
 */
import { t } from '../../i18n'
import type { CloudRemoveFailure } from '../cloud/removeCloudSkills'
import type { ToastType } from '../../ui'

interface FailureTexts {
  type: ToastType
  message: string
  /** As a part of another message. */
  reason: string
}

export function describeCloudRemoveFailure({ code, reason }: CloudRemoveFailure): FailureTexts {
  if (code === 'cleanup_failed')
    return {
      type: 'warning',
      message: t('skills.installed.removeCloudCleanupFailed'),
      reason: t('skills.installed.cloudCleanupFailedReason'),
    }
  if (code === 'not_applied') {
    const message = t('skills.installed.removeCloudNotApplied')
    return { type: 'error', message, reason: message }
  }
  const cause = reason || t('skills.installed.unknownError')
  const message = t('skills.installed.removeCloudFailed', { reason: cause })
  return { type: 'error', message, reason: cause }
}
