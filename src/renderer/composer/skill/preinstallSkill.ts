/*
 * Installs a chosen skill ahead of the task, in the user's sandbox for a cloud task and through
 * provisionLocal otherwise. The sandbox way tries the cheap answers first: the remembered slugs,
 * then a look into the sandbox, and only then a sync.
 */
import type { TaskType } from '../../../shared/taskType'
import { SKILL_PRESENCE_SESSION_KEY, withReaderSession } from '../../skills/cloud/readerSession'
import { isSkillDirInSandbox } from '../../skills/cloud/sandboxSkills'
import { describeSkillSyncResult } from '../../skills/delivery/describeSkillSyncResult'
import { describeLocalInstallResult, provisionLocal } from '../../skills/delivery/provisionLocal'
import { showSyncWarning } from '../../skills/delivery/showSyncWarning'
import { getInstalledSlugs, rememberInstalledSlugs } from '../../skills/delivery/skillInstallCache'
import { syncSkillsToRuntime } from '../../skills/delivery/syncSkillsToRuntime'
import type { SkillReference } from '../../handOver/types'

async function installInSandbox({ slug, name }: SkillReference): Promise<void> {
  const sandboxId = await window.api.sandbox.getUserSandboxId()
  // Without a sandbox there is nowhere to install yet, and a slug remembered for this sandbox
  // needs no further request.
  if (!sandboxId || getInstalledSlugs(sandboxId).includes(slug)) return
  // An empty reader key counts as "not there", so the sync below still runs.
  const isThere = await withReaderSession(
    SKILL_PRESENCE_SESSION_KEY,
    async (readerKey) => readerKey !== '' && isSkillDirInSandbox(slug, readerKey),
  )
  // Remembered per sandbox id, so the next choice of this skill ends at the check above.
  if (isThere) return rememberInstalledSlugs(sandboxId, [slug])
  const result = await syncSkillsToRuntime({ sandboxId, slugs: [slug] })
  showSyncWarning(describeSkillSyncResult(name, result, slug))
}

/** While the user still writes, the skill goes where the task will run. */
export async function preinstallSkill(skill: SkillReference, taskType: TaskType): Promise<void> {
  // A failure is only logged and the promise still resolves, so choosing a skill is not disturbed
  // by it.
  try {
    if (taskType === 'cloud') await installInSandbox(skill)
    else showSyncWarning(describeLocalInstallResult(skill.name, await provisionLocal(skill)))
  } catch (error) {
    console.warn('[HomeComposerInput] 预装技能失败', error)
  }
}
