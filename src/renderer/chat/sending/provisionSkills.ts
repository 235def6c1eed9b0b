import type { TaskType } from '../../../shared/taskType'
import { buildExpertPluginItems } from '../../experts/delivery/pluginItems'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import type { SkillReference } from '../../handOver/types'
import { t } from '../../i18n'
import { showToast } from '../../ui/feedback'
import type { ChatSessionMeta } from '../../conversation/workspace/types'
import { describeSkillSyncResult } from '../../skills/delivery/describeSkillSyncResult'
import { describeLocalInstallResult, provisionLocal } from '../../skills/delivery/provisionLocal'
import {
  getAppliedSlugsForSession,
  rememberInstalledSlugs,
} from '../../skills/delivery/skillInstallCache'
import { showSyncWarning } from '../../skills/delivery/showSyncWarning'
import { syncSkillsToRuntime } from '../../skills/delivery/syncSkillsToRuntime'

interface TurnSkills {
  taskType: TaskType
  /** The user's choice for this message. */
  skill: SkillReference | null
  /** Whose persona a cloud agent loads from a plug-in. */
  expert: HomeExpertLite | null
  /** What the message needs besides; its user needn't hear of them. */
  extraSlugs: string[]
}

async function deliver(
  { sandboxId, sessionId, installedSkillSlugs }: ChatSessionMeta,
  { skill, expert, extraSlugs }: TurnSkills,
): Promise<void> {
  rememberInstalledSlugs(sandboxId, installedSkillSlugs)
  const slugs = skill ? [skill.slug, ...extraSlugs] : extraSlugs
  const plugins = buildExpertPluginItems(expert)
  if (slugs.length + plugins.length === 0) return
  // That the sandbox has a skill is not enough: each session must be given it once.
  const result = await syncSkillsToRuntime({
    sandboxId,
    sessionId,
    slugs,
    installedSlugs: getAppliedSlugsForSession(sandboxId, sessionId),
    plugins,
    installedPluginSlugs: getAppliedSlugsForSession(sandboxId, sessionId, 'plugin'),
  })
  if (skill) showSyncWarning(describeSkillSyncResult(skill.name || skill.slug, result, skill.slug))
  const missing = result.unavailableSlugs.filter((slug) => extraSlugs.includes(slug))
  if (missing.length > 0) console.warn('[chat] 附带技能不可用', missing, result.failedReason)
  const names = result.unavailablePluginSlugs.join(', ')
  if (names) showToast(t('chat.toast.expertPluginUnavailable', { names }), 'warning')
}

/** Brings a message's skills to where its agent runs, once the session is open. */
export async function provisionSkills(session: ChatSessionMeta, skills: TurnSkills): Promise<void> {
  const { taskType, skill } = skills
  if (taskType === 'cloud') return session.sandboxId ? deliver(session, skills) : undefined
  if (skill) showSyncWarning(describeLocalInstallResult(skill.name, await provisionLocal(skill)))
}
