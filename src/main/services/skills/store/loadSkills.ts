/*
 * Builds the settings' list from the live folders that hold a SKILL.md, reading only the start of
 * each file for name and description. Folders are handled one after another, and an exception ends
 * the loop but keeps the skills found until then.
 */
import { existsSync } from 'node:fs'
import type { LoadedSkill } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { splitFrontMatter } from './frontMatter'
import { isSkillLive, skillFolderNames } from './liveSkills'
import { hasSkillMd, skillFolder, skillPaths } from './paths'
import { readSkillMdStart } from './skillMd'
import { readSkillMetaRaw } from './skillMeta'

const DESCRIPTION_LENGTH = 200

/** Plain lines alone, and only of a file with LF. */
function readHead(text: string) {
  const parts = splitFrontMatter(text)
  // With CRLF, or without front matter, the block is empty: the skill is then listed under its
  // slug with no description.
  const block = parts?.lineEnd === '\n' ? parts.block : ''
  const name = /^name:(.*)$/m.exec(block)?.[1]?.trim()
  const description = /^description:(.*)$/m.exec(block)?.[1]?.trim() ?? ''
  // One quote goes from each end, so `"Draws"` becomes `Draws`.
  return { name, description: description.replace(/^["']|["']$/g, '').trim() }
}

/** For the program's settings; the pages have lists of their own. */
export async function loadSkills(): Promise<LoadedSkill[]> {
  if (!existsSync(skillPaths.base())) {
    hostLog.info('[Skill] SKILLS_BASE 不存在，返回空列表')
    return []
  }
  const skills: LoadedSkill[] = []
  try {
    for (const slug of skillFolderNames()) {
      const folder = skillFolder(slug)
      if (!isSkillLive(slug) || !hasSkillMd(folder)) continue
      const { name, description } = readHead(await readSkillMdStart(folder))
      skills.push({
        name: name || slug,
        description: description.slice(0, DESCRIPTION_LENGTH),
        source: readSkillMetaRaw(slug)?.source || 'installed',
        dir: slug,
        path: folder,
      })
    }
  } catch (error) {
    hostLog.error(`[Skill] 加载失败: ${skillPaths.base()}`, (error as Error).message)
  }
  hostLog.info(`[Skill] 共加载 ${skills.length} 个 skill`)
  return skills
}
