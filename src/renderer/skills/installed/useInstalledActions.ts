/*
 * Runs uploads, uninstalls and cloud removals of installed skills and tells their outcome in
 * toasts. The busy marks, the progress and the last run belong to the module, so each user of
 * these actions shares them. Uninstalls and uploads of many skills take turns and work through
 * their list one by one, collecting failures instead of stopping at them. A single upload or cloud
 * removal doesn't queue: it only marks its skill as busy and reloads the list afterwards.
 */
import { shallowReactive, shallowRef } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { isSkillInCloud } from '../cloud/cloudFacts'
import { removeCloudSkillVersions } from '../cloud/removeCloudSkills'
import { describeBatchResult } from './describeBatchResult'
import type { BatchResult } from './describeBatchResult'
import { describeCloudRemoveFailure } from './describeCloudRemoveFailure'
import { attempt, uninstallSkill, uploadSkill } from './skillOperations'
import type { OperationResult } from './skillOperations'
import type { SkillInfos } from './useSkillInfos'

export type SkillAction = 'upload' | 'removeCloud' | 'uninstall'

export interface Progress {
  action: SkillAction
  done: number
  total: number
}

const SUMMARY_SHOWN_MS = 6000

const toReference = ({ skill_name: slug, name_cn }: LocalSkillInfo) => ({
  slug,
  name: name_cn || slug,
})

// Work goes on when its page is left, and shows again when the user comes back.
const busy = shallowReactive(new Map<string, SkillAction>())
/** Of a run, of which there is one at a time. */
const progress = shallowRef<Progress | null>(null)

let lastRun: Promise<unknown> = Promise.resolve()

/** What is asked for during a run waits for its end. */
function inTurn(run: () => Promise<void>): Promise<void> {
  // Progress is the sign that a run is on. This works because a run with skills sets it before its
  // first await, so a call made right afterwards already waits.
  const turn = progress.value ? lastRun.then(run) : run()
  // Only the stored promise swallows a rejection, so that the next run still starts; the caller
  // gets the rejection through turn.
  lastRun = turn.catch(() => {})
  return turn
}

function summarize(action: 'upload' | 'uninstall', results: BatchResult): void {
  const text = describeBatchResult(results, t(`skills.installed.${action}`))
  const hasFailed = results.some(({ state }) => state === 'failed')
  showToast(text, hasFailed ? 'warning' : 'success', SUMMARY_SHOWN_MS)
}

/** What can be done with installed skills, one at a time or many in a row. */
export function useInstalledActions({ load, remove }: Pick<SkillInfos, 'load' | 'remove'>) {
  async function whileBusy<T>(
    { skill_name }: LocalSkillInfo,
    action: SkillAction,
    work: () => Promise<T>,
  ): Promise<T> {
    busy.set(skill_name, action)
    // The mark goes even when the work rejects, otherwise the skill would stay busy.
    return work().finally(() => busy.delete(skill_name))
  }

  async function runEach(
    action: 'upload' | 'uninstall',
    skills: LocalSkillInfo[],
    operate: (skill: LocalSkillInfo) => Promise<OperationResult>,
  ): Promise<BatchResult> {
    const results: BatchResult = []
    for (const [done, skill] of skills.entries()) {
      // Counts the skills finished before this one: a run of three shows 0, 1 and 2 of 3.
      progress.value = { action, done, total: skills.length }
      const result = await whileBusy(skill, action, () => attempt(operate(skill)))
      // Takes each skill off the list as soon as it is gone, without waiting for the rest of the
      // run.
      if (action === 'uninstall' && result.state === 'ok') remove(skill.skill_name)
      results.push({ ...result, name: toReference(skill).name })
    }
    return results
  }

  /** Answers why cloud copies are left, if there are any. */
  async function removeCopies(skills: LocalSkillInfo[]): Promise<string> {
    const copies = skills.filter(isSkillInCloud).map(toReference)
    const show = (done: number) =>
      void (progress.value = { action: 'removeCloud', done, total: copies.length })
    // Sets the progress before the first await, so that a run that begins with the cloud also
    // makes others wait.
    show(0)
    // Only the first failure is told, however many copies are left.
    const [failure] = (await removeCloudSkillVersions(copies, show)).failed
    return failure ? describeCloudRemoveFailure(failure).reason : ''
  }

  async function uninstallNow(skills: LocalSkillInfo[], alsoCloud: boolean): Promise<void> {
    try {
      // The cloud copies go first, and a failure reported there doesn't keep the skills from being
      // uninstalled locally.
      const cloudFailure = alsoCloud ? await removeCopies(skills) : ''
      const results = await runEach('uninstall', skills, uninstallSkill)
      const isDone = results.every(({ state }) => state === 'ok')
      // Several skills, or one that failed, get the summary. A single success gets a short toast,
      // unless cloud copies are left: then the warning below stands alone.
      if (skills.length > 1 || !isDone) summarize('uninstall', results)
      else if (!cloudFailure)
        showToast(t('skills.installed.uninstallDone', { count: 1 }), 'success')
      if (cloudFailure)
        showToast(t('skills.installed.uninstallCloudFailed', { reason: cloudFailure }), 'warning')
    } finally {
      // Also reached when something throws; progress left standing would show a run that is over.
      progress.value = null
    }
  }

  const uninstall = (skills: LocalSkillInfo[], alsoCloud: boolean) =>
    inTurn(() => uninstallNow(skills, alsoCloud))

  async function uploadAll(skills: LocalSkillInfo[]): Promise<void> {
    try {
      summarize('upload', await runEach('upload', skills, uploadSkill))
    } finally {
      progress.value = null
    }
  }

  const uploadMany = (skills: LocalSkillInfo[]) => inTurn(() => uploadAll(skills))

  async function upload(skill: LocalSkillInfo): Promise<void> {
    const { name } = toReference(skill)
    const { state, reason } = await whileBusy(skill, 'upload', () => attempt(uploadSkill(skill)))
    // The reason is filled in by attempt for each failure, so the message has no gap.
    if (state === 'failed') showToast(t('skills.installed.uploadFailed', { reason }), 'error')
    else if (state === 'skipped') showToast(t('skills.installed.alreadyInCloud', { name }))
    else showToast(t('skills.installed.uploadSuccess', { name }), 'success')
    // Reloads after a failure or a skip as well.
    await load()
  }

  async function removeCloud(skill: LocalSkillInfo): Promise<void> {
    const target = toReference(skill)
    const { failed, noSandbox } = await whileBusy(skill, 'removeCloud', () =>
      removeCloudSkillVersions([target]),
    )
    // There was one target, so the first failure says it all.
    if (failed[0]) {
      const { message, type } = describeCloudRemoveFailure(failed[0])
      showToast(message, type)
    } else if (noSandbox) showToast(t('skills.installed.removeCloudNoSandbox', target))
    else showToast(t('skills.installed.removeCloudDone', target), 'success')
    await load()
  }

  return { busy, progress, uninstall, upload, uploadMany, removeCloud }
}
