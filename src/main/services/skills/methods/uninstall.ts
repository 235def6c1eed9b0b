/*
 * Removes a skill in its queue turn and reports the outcome. removeSkill leaves a tombstone, has
 * the folder taken away and answers with a refusal, not a throw, if that fails. A skill without a
 * folder counts as removed and isn't reported.
 */
import type { SkillOpResult } from '../../../../shared/hostServices'
import { hasSlugForm } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import { inSkillQueue } from '../skillQueue'
import { describeSkillFsError } from '../store/describeSkillFsError'
import { findSkillDir } from '../store/paths'
import { removeSkillDir } from '../store/skillFolders'
import { markSkillRemoved } from '../store/tombstones'
import { DONE, invalidSlug, refuse } from './answers'

async function removeSkill(slug: string): Promise<SkillOpResult> {
  // Comes first, so the user's wish is on record even when the folder is already gone or can't be
  // removed.
  markSkillRemoved(slug)
  if (!findSkillDir(slug)) return DONE
  const report = { name: 'skill_uninstall_result', skill_slug: slug }
  try {
    await removeSkillDir(slug)
  } catch (error) {
    const { message } = error as Error
    const described = describeSkillFsError(error)
    hostLog.error(`[Skill] 卸载失败 ${slug}:`, message)
    // The raw message goes to the log and the report, the described one to the caller.
    reportBusiness({ ...report, status: 'fail', error: message || described })
    return refuse(described)
  }
  hostLog.info(`[Skill] 已卸载（目录已移出技能根）: ${slug}`)
  reportBusiness({ ...report, status: 'success' })
  return DONE
}

/** The folder must go: the agent would go on offering the skill. */
export const uninstall = async (slug: string): Promise<SkillOpResult> =>
  hasSlugForm(slug) ? inSkillQueue(slug, () => removeSkill(slug)) : invalidSlug(slug)
