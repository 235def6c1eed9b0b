import { showToast } from '../../ui/feedback'
import type { SyncHint } from './describeSkillSyncResult'

/** For what the user didn't start directly: only what went wrong is worth a word. */
export function showSyncWarning({ type, message }: SyncHint): void {
  if (type === 'warning') showToast(message, type)
}
