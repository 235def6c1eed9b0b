/*
 * Decides which folders in the store count as skills to show. Names and folder kind are sifted
 * first, then the reserved names, the SKILL.md and the metadata. Asking whether a skill is live
 * can also write, because a stale removal mark is repaired on the way.
 */
import { readdirSync } from 'node:fs'
import { isReservedSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { hasSkillMd, skillFolder, skillPaths } from './paths'
import { patchSkillMeta, readSkillMetaRaw } from './skillMeta'
import { isSkillRemoved } from './tombstones'

const isNeverSkill = (name: string) => /^(\.|__|_legacy_backup_)/.test(name)

/** Whether lists show a skill whose folder is there. */
export function isSkillLive(slug: string): boolean {
  const meta = readSkillMetaRaw(slug)
  // A skill without metadata is shown.
  if (!meta) return true
  // The tombstone outranks the mark in the metadata. The same values go into `meta` too, so that
  // the return below judges the repaired state.
  if (meta.userRemoved === true && !isSkillRemoved(slug)) {
    const healed = { userRemoved: false, enabled: true }
    patchSkillMeta(slug, healed)
    Object.assign(meta, healed)
    hostLog.info(`[Skills] 自愈历史卸载标记（全局无墓碑，视为已恢复）: ${slug}`)
  }
  return meta.userRemoved !== true && meta.enabled !== false
}

/** Folders that may hold a skill; links are none. */
export const skillFolderNames = (): string[] =>
  readdirSync(skillPaths.base(), { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && !isNeverSkill(entry.name))
    .map(({ name }) => name)

export function listAllLiveSkills(): string[] {
  try {
    // The liveness check stands last, so that folders failing the cheaper tests never get their
    // metadata repaired.
    return skillFolderNames().filter(
      (slug) => !isReservedSlugName(slug) && hasSkillMd(skillFolder(slug)) && isSkillLive(slug),
    )
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    // A store folder that doesn't exist yet is no error, just an empty list.
    if (code !== 'ENOENT') hostLog.error(`[Skills] listAllLiveSkills 失败: ${message}`)
    return []
  }
}
