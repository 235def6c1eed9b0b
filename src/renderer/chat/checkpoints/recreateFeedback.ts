/*
 * Puts the outcome of a rollback, be it a result or a thrown error, into a tone and a translated
 * text, which the caller shows.
 */
import type { SandboxRestoreResult } from '../../conversation/workspace/sandbox/restoreSandboxVersion'
import { t } from '../../i18n'
import type { ToastType } from '../../ui/feedback'
import { describeErrorReason } from '../describeErrorReason'
import { formatCheckpointTime } from './checkpointTimes'

export interface RecreateFeedback {
  tone: ToastType
  text: string
}

/** What became of the files. */
export function describeRecreateResult(result: SandboxRestoreResult): RecreateFeedback {
  const { kind, checkpointCreatedAt, restoredAt } = result
  if (kind === 'restored') {
    // `||` also passes over an empty checkpoint time, so the time of the restoring is shown
    // instead.
    const time = formatCheckpointTime(checkpointCreatedAt || restoredAt)
    return { tone: 'success', text: t('chat.page.restoreDoneBody', { time }) }
  }
  const key = kind === 'recreated' ? 'restoreRecreatedBody' : 'restoreUnsupported'
  return { tone: 'warning', text: t(`chat.page.${key}`) }
}

/**
 * These codes leave open what becomes of the files, so they are told as warnings. The values are
 * text keys, translated on each call in the language of that moment.
 */
const KNOWN_FAILURES: Record<string, string | undefined> = {
  restore_timeout: 'chat.page.restoreInDoubt',
  recreate_in_progress: 'chat.page.restoreBusy',
}

export function describeRecreateFailure(error: unknown): RecreateFeedback {
  const known = KNOWN_FAILURES[String((error as { code?: unknown } | undefined)?.code)]
  if (known) return { tone: 'warning', text: t(known) }
  const reason = describeErrorReason(error)
  // Without a reason, a text made to hold one would end in a gap.
  const text = reason ? t('chat.page.restoreFailed', { reason }) : t('chat.page.restoreFailedTitle')
  return { tone: 'error', text }
}
