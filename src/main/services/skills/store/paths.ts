import { existsSync, statSync } from 'node:fs'
import type { Stats } from 'node:fs'
import path from 'node:path'
import { homeFolders } from '../../home/homeFolders'

export const SKILL_MD = 'SKILL.md'
export const SKILL_META_FILE = '.meta.json'
export const SKILL_ORIGIN_FILE = '.origin.json'
/** Left by earlier versions, and only read. */
export const SKILL_INSTALL_MANIFEST_FILE = '.qf_install.json'

const home = (name: string) => path.join(homeFolders.appData(), name)

export const skillPaths = {
  /** A folder for each skill, where the agent runtime looks too. */
  base: homeFolders.skills,
  trash: () => home('.skill-trash'),
  tombstones: () => home('skill-tombstones.json'),
  pins: () => home('skill-pins.json'),
  preview: homeFolders.skillPreview,
}

export const skillFolder = (slug: string): string => path.join(skillPaths.base(), slug)

/** Nothing for what isn't there, and for what can't be read: it must not take the others away. */
export function statsOf(file: string): Stats | undefined {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}

export const hasSkillMd = (folder: string): boolean =>
  statsOf(path.join(folder, SKILL_MD))?.isFile() ?? false

export function findSkillDir(slug: string): string | null {
  const folder = skillFolder(slug)
  return existsSync(folder) ? folder : null
}
