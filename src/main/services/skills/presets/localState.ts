/*
 * Gathers from disk what planSceneSkillInstall needs to know about one slug, and writes nothing
 * itself. Either a tombstone or the mark in the metadata is enough to count as removed, and the
 * version comes from the metadata before the legacy manifest.
 */
import { hostLog } from '../../log/hostLog'
import { isLocalSkillUserModified } from '../origin/userChanges'
import { readLegacyManifest } from '../store/legacyManifest'
import { findSkillDir, hasSkillMd, skillFolder } from '../store/paths'
import { readMetaFile } from '../store/skillMeta'
import { isSkillRemoved } from '../store/tombstones'
import type { LocalSkillState } from './planPresets'

/** What stands in the way of a preset. */
export async function readLocalSkillState(slug: string): Promise<LocalSkillState> {
  const folder = skillFolder(slug)
  const meta = readMetaFile(folder)
  const hasManifest = hasSkillMd(folder)
  // Without a SKILL.md the comparison isn't run and the folder counts as unmodified, so a
  // half-empty folder can be planned as new.
  const userModified = hasManifest && (await isLocalSkillUserModified(slug))
  if (userModified) hostLog.info(`[Skills] 技能已被用户改造，跳过自动安装/升级: ${slug}`)
  return {
    exists: findSkillDir(slug) !== null,
    hasSkillMd: hasManifest,
    userRemoved: isSkillRemoved(slug) || meta?.userRemoved === true,
    userModified,
    version: String(meta?.version || readLegacyManifest(folder).version || '').trim(),
  }
}
