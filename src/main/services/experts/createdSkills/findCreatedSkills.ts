import { lstatSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { isReservedSlugName } from '../../../../shared/skills'
import { hasSkillMd } from '../../skills/store/paths'

export interface CreatedSkill {
  slug: string
  folder: string
}

/** Agents that work for Chinese users name folders in Chinese too. */
const SKILL_NAME = /^[\w\u4E00-\u9FFF-]+$/

/** A link is the store itself, as tasks usually have it. */
const isOwnFolder = (folder: string) =>
  lstatSync(folder, { throwIfNoEntry: false })?.isDirectory() ?? false

/** The skills that an agent has written into a task's folder. */
export function findCreatedSkills(workspace: string): CreatedSkill[] {
  const places = [workspace, path.join(workspace, '.spindrel', 'skills')].filter(isOwnFolder)
  return places.flatMap((place) =>
    readdirSync(place, { withFileTypes: true })
      .filter((entry) => entry.isDirectory() && SKILL_NAME.test(entry.name))
      .map(({ name }) => ({ slug: name, folder: path.join(place, name) }))
      .filter(({ slug, folder }) => !isReservedSlugName(slug) && hasSkillMd(folder)),
  )
}
