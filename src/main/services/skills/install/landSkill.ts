import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { flattenSkillDir, normalizeSkillMdName, sanitizeSkillMdSource } from '../store/normalize'
import { hasSkillMd, SKILL_MD, statsOf } from '../store/paths'
import { readSkillMdText } from '../store/skillMd'
import { replaceSkillDir } from '../store/skillFolders'
import { patchMetaFile, readMetaFile } from '../store/skillMeta'
import { BadPackageError } from './badPackage'
import { promoteBundleMainSkill } from './bundle'

/** What came holds no skill. */
export class MissingSkillMdError extends BadPackageError {
  constructor() {
    super('技能包缺少 SKILL.md')
  }
}

const MAX_SKILL_MD_BYTES = 4 * 1024 * 1024

/** Agents read instructions whole. */
function refuseEndless(folder: string): void {
  if ((statsOf(path.join(folder, SKILL_MD))?.size ?? 0) > MAX_SKILL_MD_BYTES)
    throw new BadPackageError('SKILL.md 超过上限 4 MiB')
}

/** Everybody reads it as UTF-8 without a mark, which editors on Windows don't always write. */
async function writePlainly(folder: string): Promise<void> {
  if (!hasSkillMd(folder)) return
  writeWhole(path.join(folder, SKILL_MD), await readSkillMdText(folder), { isDocument: true })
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
    refuseEndless(folder)
    // Whether a skill is switched on is the user's to say, not the package's.
    if (readMetaFile(folder)?.enabled === false) patchMetaFile(folder, { enabled: true })
    await writePlainly(folder)
    await sanitizeSkillMdSource(folder)
    await normalizeSkillMdName(folder, slug)
    await promoteBundleMainSkill(folder, slug)
    if (!hasSkillMd(folder)) throw new MissingSkillMdError()
    refuseEndless(folder)
    await record(folder)
  })
}
