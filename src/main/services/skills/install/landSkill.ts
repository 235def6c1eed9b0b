import { flattenSkillDir, normalizeSkillMdName, sanitizeSkillMdSource } from '../store/normalize'
import { hasSkillMd } from '../store/paths'
import { replaceSkillDir } from '../store/skillFolders'
import { BadPackageError } from './badPackage'
import { promoteBundleMainSkill } from './bundle'

/** What came holds no skill. */
export class MissingSkillMdError extends BadPackageError {
  constructor() {
    super('技能包缺少 SKILL.md')
  }
}

/**
 * The one way of a skill into the store: `fill` brings the files, `record` writes what the host keeps
 * about them. The skill that was there stays until everything is in place.
 */
export function landSkill(
  slug: string,
  fill: (folder: string) => Promise<void>,
  record: (folder: string) => Promise<void>,
): Promise<void> {
  return replaceSkillDir(slug, async (folder) => {
    await fill(folder)
    await flattenSkillDir(folder)
    await sanitizeSkillMdSource(folder)
    await normalizeSkillMdName(folder, slug)
    await promoteBundleMainSkill(folder, slug)
    if (!hasSkillMd(folder)) throw new MissingSkillMdError()
    await record(folder)
  })
}
