import { rm } from 'node:fs/promises'
import path from 'node:path'
import { BUNDLE_SUB_SKILL_DIR } from '../../../../shared/skills'
import { moveEntries } from '../store/normalize'
import { hasSkillMd } from '../store/paths'

/** A bundle keeps its main skill among the others; it belongs to the top, where the agent looks. */
export async function promoteBundleMainSkill(folder: string, slug: string): Promise<void> {
  const main = path.join(folder, BUNDLE_SUB_SKILL_DIR, slug)
  if (hasSkillMd(folder) || !hasSkillMd(main)) return
  await moveEntries(main, folder)
  await rm(main, { recursive: true, force: true })
}
