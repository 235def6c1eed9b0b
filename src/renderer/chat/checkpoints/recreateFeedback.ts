import type { SandboxRestoreResult } from '../../conversation/workspace/sandbox/restoreSandboxVersion'
import { t } from '../../i18n'
import type { ToastType } from '../../ui/feedback'
import { formatCheckpointTime } from './checkpointTimes'

export interface RecreateFeedback {
  tone: ToastType
  text: string
}

const MAX_REASON_LENGTH = 200

/** Where the services are, and the keys to them, is nothing that a user needs to see. */
const SECRETS: [RegExp, string][] = [
  [/\b\d{1,3}(\.\d{1,3}){3}\b(:\d+)?/g, '<host>'],
  [/\b[a-z\d.-]+\.(internal|local|net|com|cn)\b/gi, '<host>'],
  [/token=[^&\s]*/gi, 'token=<redacted>'],
]

export function describeErrorReason(error: unknown): string {
  const message = String((error as Error | undefined)?.message ?? '')
  const masked = SECRETS.reduce((text, [secret, mask]) => text.replace(secret, mask), message)
  return masked.slice(0, MAX_REASON_LENGTH)
}

/** What became of the files. */
export function describeRecreateResult(result: SandboxRestoreResult): RecreateFeedback {
  const { kind, checkpointCreatedAt, restoredAt } = result
  if (kind === 'restored') {
    const time = formatCheckpointTime(checkpointCreatedAt || restoredAt)
    return { tone: 'success', text: t('chat.page.restoreDoneBody', { time }) }
  }
  const key = kind === 'recreated' ? 'restoreRecreatedBody' : 'restoreUnsupported'
  return { tone: 'warning', text: t(`chat.page.${key}`) }
}

const KNOWN_FAILURES: Record<string, string | undefined> = {
  restore_timeout: 'chat.page.restoreInDoubt',
  recreate_in_progress: 'chat.page.restoreBusy',
}

export function describeRecreateFailure(error: unknown): RecreateFeedback {
  const known = KNOWN_FAILURES[String((error as { code?: unknown } | undefined)?.code)]
  if (known) return { tone: 'warning', text: t(known) }
  const reason = describeErrorReason(error)
  const text = reason ? t('chat.page.restoreFailed', { reason }) : t('chat.page.restoreFailedTitle')
  return { tone: 'error', text }
}
