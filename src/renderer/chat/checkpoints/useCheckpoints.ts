/*
 * Drives the picker with which a task's files go back to a checkpoint. Opening it finds the
 * sandbox and loads its versions; confirming one restores the files, shows a toast, reports the
 * outcome and may load the conversation again. `picker` is the reactive state for the view,
 * `opened` sorts out overlapping openings, and the cooldown is shared by all tasks.
 */
import { reactive } from 'vue'
import type { CheckpointVersion } from '../../../shared/hostServices'
import { reportBusiness } from '../../reporting/bizTracker'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import { applySkillStateForRecreateResult } from '../../conversation/workspace/sandbox/restoreSandboxVersion'
import { t } from '../../i18n'
import { forgetSandboxSkills } from '../../skills/delivery/forgetSandboxSkills'
import { showToast } from '../../ui/feedback'
import { buildExpertSessionContext } from '../prompt/expertParts'
import type { Conversation } from '../useConversation'
import { describeErrorReason } from '../describeErrorReason'
import { describeRecreateFailure, describeRecreateResult } from './recreateFeedback'

const COOLDOWN_MS = 30_000
const RESULT_SHOWN_MS = 6_000

/** A rollback of which nobody knows may still be running until then, whichever task is open. */
let coolingUntil = 0

/** Takes a task's files back to an earlier state, which the user picks. */
export function useCheckpoints(
  { taskId, workspace, taskType, state, ...history }: Conversation,
  chosenExpert: () => HomeExpertLite | null,
) {
  const picker = reactive({
    visible: false,
    versions: [] as CheckpointVersion[],
    loading: false,
    unsupported: false,
    restoring: false,
  })
  // Numbers the openings. If the picker is opened again while the first list loads, `opened` is 2
  // and the first call, holding 1, drops whatever arrives late.
  let opened = 0

  async function loadVersions(isLatest: () => boolean): Promise<void> {
    const sandboxId = await workspace.getSandboxIdForRestore()
    if (!isLatest()) return
    if (!sandboxId) {
      picker.visible = false
      return showToast(t('chat.page.restoreNoSandbox'), 'warning')
    }
    const list = await window.api.sandbox.listCheckpoints({ sandboxId })
    if (isLatest()) Object.assign(picker, list)
  }

  async function openRestorePicker(): Promise<void> {
    const own = ++opened
    const isLatest = () => own === opened
    // The old versions go at once, so none from an earlier opening can be picked while the new
    // list loads.
    Object.assign(picker, { visible: true, versions: [], unsupported: false, loading: true })
    try {
      await loadVersions(isLatest)
    } catch (error) {
      // A failure of an overtaken opening stays silent, or it would close the picker that the
      // newer one is filling.
      if (!isLatest()) return
      picker.visible = false
      showToast(t('chat.page.restoreFailed', { reason: describeErrorReason(error) }), 'error')
    } finally {
      // This also runs after the early returns; only the newest opening may end the loading state.
      if (isLatest()) picker.loading = false
    }
  }

  const report = (result: string, fields: object) =>
    reportBusiness({ name: 'chat_restore_checkpoint', session_id: taskId, result, ...fields })

  /** True when the files are others than before. */
  async function restoreToCheckpoint(checkpointId: string): Promise<boolean> {
    // After a timeout at 100,000 ms on this clock, every attempt before 130,000 is turned away
    // without a request. The clock doesn't follow changes of the system time.
    if (performance.now() < coolingUntil) {
      showToast(t('chat.page.restoreCooling'), 'warning')
      return false
    }
    try {
      const context = buildExpertSessionContext(chosenExpert(), taskType.value)
      const result = await workspace.restoreToCheckpoint(checkpointId, context)
      applySkillStateForRecreateResult(result, forgetSandboxSkills)
      const { tone, text } = describeRecreateResult(result)
      showToast(text, tone, RESULT_SHOWN_MS)
      report(result.kind, { skills_lost: result.skillsLost })
      // 'recreated' counts as true as well: the files are not the checkpoint's, but they are
      // others than before.
      return result.kind !== 'unsupported'
    } catch (error) {
      const { code } = error as { code?: string }
      // Only a timeout leaves open whether the rollback still runs; after other failures the user
      // may try again at once.
      if (code === 'restore_timeout') coolingUntil = performance.now() + COOLDOWN_MS
      const { tone, text } = describeRecreateFailure(error)
      showToast(text, tone)
      report('failed', { error_code: code ?? 'unknown' })
      return false
    }
  }

  return {
    picker,
    openRestorePicker,
    async confirmCheckpoint(checkpointId: string): Promise<void> {
      if (picker.restoring) return
      // Set before the first await, so a second click finds it and returns. `restoreToCheckpoint`
      // has to turn failures into false; if it threw, the flag would stay set and block later
      // attempts.
      picker.restoring = true
      const isRestored = await restoreToCheckpoint(checkpointId)
      picker.restoring = false
      // The picker stays open after a failure, so another version can be chosen.
      if (!isRestored) return
      picker.visible = false
      // With other files there may be a conversation again.
      if (state.value === 'failed') void history.restoreHistory()
    },
  }
}
