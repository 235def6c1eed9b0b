/*
 * Copies the skills found in a task's folder into the skill store, one after the other, and sorts
 * the outcome into copied slugs and conflicts. Each one runs inside `inSkillQueue` for its slug,
 * and `copy` looks at the store only there, so the decision and the write belong to one turn. A
 * skill whose copy throws is logged and stands in neither list, and the loop goes on with the
 * next.
 */
import { hostLog } from '../../log/hostLog'
import { landLocalSource } from '../../skills/localImport/landLocalSource'
import { inSkillQueue } from '../../skills/skillQueue'
import { splitFrontMatter } from '../../skills/store/frontMatter'
import { findSkillDir } from '../../skills/store/paths'
import { readSkillMdText } from '../../skills/store/skillMd'
import { readSkillMetaRaw } from '../../skills/store/skillMeta'
import { clearSkillRemoved } from '../../skills/store/tombstones'
import { findCreatedSkills } from './findCreatedSkills'
import type { CreatedSkill } from './findCreatedSkills'

/** Where a text has no front matter. */
const SEARCHED_CHARS = 800

async function displayNameOf(folder: string): Promise<string> {
  const text = await readSkillMdText(folder)
  // Without front matter a `display_name:` line still counts if it stands within the first 800
  // characters.
  const block = splitFrontMatter(text)?.block ?? text.slice(0, SEARCHED_CHARS)
  const value = /^display_name[ \t]*:(.*)$/m.exec(block)?.[1] ?? ''
  return value.trim().replace(/^["']|["']$/g, '')
}

/** Two skills of one name are the same expert's. */
async function isUpdate(created: string, existing: string): Promise<boolean> {
  const name = await displayNameOf(created)
  // An empty name never matches: two skills that both lack a display name are a conflict, not an
  // update.
  return name !== '' && name === (await displayNameOf(existing))
}

async function copy({ slug, folder }: CreatedSkill, force: boolean) {
  const existing = findSkillDir(slug)
  // Comes before the look at `force`, so that a forced copy doesn't replace a preset either.
  if (existing && readSkillMetaRaw(slug)?.source === 'preset') {
    hostLog.info(`[Experts] copyCreatedSkills: 跳过预置技能 ${slug}`)
    return 'skipped'
  }
  if (existing && !force && !(await isUpdate(folder, existing))) {
    hostLog.info(`[Experts] copyCreatedSkills: ${slug} 已存在，等待用户确认`)
    return 'conflict'
  }
  await landLocalSource({ path: folder, isFolder: true }, slug, 'user')
  // Reached only after the landing went through; if that throws, the mark of removal stays as it
  // was.
  clearSkillRemoved(slug)
  hostLog.info(`[Experts] copyCreatedSkills: ${folder} → ${slug} force=${force}`)
  return 'copied'
}

/** Takes the skills of a task into the store as the user's own; others of that name stay, unless forced. */
export async function copyCreatedSkills(workspace: string, force: boolean) {
  const copied = new Set<string>()
  const conflicts = new Map<string, string>()
  for (const skill of findCreatedSkills(workspace)) {
    const { slug, folder } = skill
    try {
      const outcome = await inSkillQueue(slug, () => copy(skill, force))
      if (outcome === 'copied') copied.add(slug)
      // One slug can turn up in both places that `findCreatedSkills` reads; the folder met first
      // is the one reported.
      if (outcome === 'conflict' && !conflicts.has(slug)) conflicts.set(slug, folder)
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`[Experts] copyCreatedSkills: 复制 ${slug} 失败: ${message}`)
    }
  }
  return {
    copied: [...copied],
    conflicts: [...conflicts].map(([slug, sourcePath]) => ({
      slug,
      owner: 'existing' as const,
      sourcePath,
    })),
  }
}
