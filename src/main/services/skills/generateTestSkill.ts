/*
 * Writes a skill from given text straight into its folder, and answers with an error instead of
 * throwing. The slug is checked first because it becomes a folder name; the writing then waits its
 * turn in the slug's queue, so it doesn't mix with other queued work on the same skill.
 */
import { mkdir } from 'node:fs/promises'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import type { DevService } from '../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../shared/skills'
import { hostLog } from '../log/hostLog'
import { inSkillQueue } from './skillQueue'
import { SKILL_MD, skillFolder } from './store/paths'
import { writeSkillMeta } from './store/skillMeta'
import { readSkillBasicInfoFromMd } from './store/skillMd'

async function writeTestSkill(slug: string, skillMd: string, nameCn?: string): Promise<string> {
  const folder = skillFolder(slug)
  await mkdir(folder, { recursive: true })
  writeWhole(path.join(folder, SKILL_MD), skillMd, { isDocument: true })
  // The instructions must be on disk by now, because a missing or empty nameCn is replaced by the
  // name read back from them.
  const name = nameCn || (await readSkillBasicInfoFromMd(folder)).name
  writeSkillMeta(folder, { slug, name, version: '1.0.0', source: 'dev-test' })
  return folder
}

/** A skill from the developer centre. */
export const generateTestSkill: DevService['generateTestSkill'] = async (request) => {
  const { slug, nameCn, skillMd } = request
  if (!isValidSkillSlugName(slug)) return { success: false, error: `无效的 slug: ${slug}` }
  try {
    const folder = await inSkillQueue(slug, () => writeTestSkill(slug, skillMd, nameCn))
    hostLog.info(`[DevCenter] 已生成测试技能 ${slug}: ${folder}`)
    return { success: true, path: folder }
  } catch (error) {
    const { message } = error as Error
    hostLog.error('[DevCenter] 生成测试技能失败:', message)
    return { success: false, error: message }
  }
}
