/*
 * Uploads or uninstalls one installed skill and tells the outcome as ok, skipped or failed. An
 * upload is skipped for a skill that is in the cloud, goes straight to the sandbox when the
 * backend can resolve the package, and otherwise goes through bringToCloud. An uninstall clears
 * the caches once the host has confirmed it. Host calls may reject inside these operations, so
 * callers wrap them in attempt, which turns a rejection into a failed result.
 */
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { t } from '../../i18n'
import { bringToCloud } from '../cloud/bringToCloud'
import { isBackendResolvableSkill, isSkillInCloudStrict } from '../cloud/cloudFacts'
import { clearCachedSkillPackageUrl } from '../cloud/packageUrls'
import { describeSkillSyncResult } from '../delivery/describeSkillSyncResult'
import { clearLocalInstalledCache } from '../delivery/provisionLocal'
import { clearSkillInstallCache } from '../delivery/skillInstallCache'
import { syncSkillsToRuntime } from '../delivery/syncSkillsToRuntime'

export interface OperationResult {
  state: 'ok' | 'skipped' | 'failed'
  /** Why it failed; may be empty. */
  reason?: string
}

const failed = (reason = ''): OperationResult => ({ state: 'failed', reason })

/** A skill whose package the backend has; without a sandbox the first cloud task brings it. */
async function provisionToCloud({ skill_name: slug, name_cn }: LocalSkillInfo) {
  const sandboxId = await window.api.sandbox.getUserSandboxId()
  if (sandboxId) {
    const result = await syncSkillsToRuntime({ sandboxId, slugs: [slug] })
    const { type, message } = describeSkillSyncResult(name_cn, result, slug)
    if (type === 'warning') return failed(message)
  }
  // Also reached without a sandbox. A sync that ended in a warning has returned above, so it
  // doesn't mark the skill as present.
  await window.api.skill.setCloudPresence({ skill_slug: slug, present: true })
  return { state: 'ok' } as const
}

export async function uploadSkill(info: LocalSkillInfo): Promise<OperationResult> {
  if (isSkillInCloudStrict(info)) return { state: 'skipped' }
  if (isBackendResolvableSkill(info)) return provisionToCloud(info)
  const { success, error } = await bringToCloud(info.skill_name)
  return success ? { state: 'ok' } : failed(error)
}

export async function uninstallSkill({
  skill_name: slug,
}: LocalSkillInfo): Promise<OperationResult> {
  const { success, error } = await window.api.skill.uninstall(slug)
  if (!success) return failed(error)
  // A refused uninstall returns before this and keeps the caches. The install cache is emptied for
  // all sandboxes and slugs, not just for this one.
  clearLocalInstalledCache()
  clearSkillInstallCache()
  // Another skill may come by this name.
  clearCachedSkillPackageUrl(slug)
  return { state: 'ok' }
}

/** No operation rejects: what goes wrong is told beside the others. */
export const attempt = (operation: Promise<OperationResult>): Promise<OperationResult> =>
  operation
    .catch((error: Error) => failed(error.message))
    .then(({ state, reason }) => ({
      state,
      reason: state === 'failed' ? reason || t('skills.installed.unknownError') : undefined,
    }))
