/*
 * Decides whether a skill counts as the user's own. The tests run from cheap to costly: source and
 * group, the digest of SKILL.md, the shown name, and last the walk through the folder. Missing
 * origin data proves nothing and leaves the answer to the tests that remain.
 */
import { skillFolder } from '../store/paths'
import { readSkillMetaRaw } from '../store/skillMeta'
import type { SkillMeta } from '../store/skillMeta'
import { parseSkillMd, readSkillMdText } from '../store/skillMd'
import { computeSkillMdDigest } from './baseline'
import { isSkillTreeChanged, readOriginManifest } from './originManifest'

const OWN_SOURCES: readonly unknown[] = ['user', 'import', 'stray-import']

interface InspectedSkill {
  meta: SkillMeta | null
  skillMdContent: string
  /** As lists show it. */
  name: string
  destDir?: string
}

/** Whether a skill is the user's own work, or an official one that the user has changed. */
export async function isSkillModifiedByUser(skill: InspectedSkill): Promise<boolean> {
  const { skillMdContent, name, destDir } = skill
  const meta = skill.meta ?? {}
  if (OWN_SOURCES.includes(meta.source) || meta.group_override === 'user') return true
  const recorded = typeof meta.origin_skill_md_sha === 'string' ? meta.origin_skill_md_sha : ''
  const current = computeSkillMdDigest(skillMdContent)
  // Both digests must exist: a skill without a baseline or with an empty SKILL.md isn't called
  // changed here.
  if (recorded && current && recorded !== current) return true
  if (typeof meta.origin_name === 'string' && meta.origin_name !== name) return true
  // Without a recorded digest the manifest isn't looked at, and without a manifest the answer is
  // false.
  const manifest = recorded && destDir ? readOriginManifest(destDir) : null
  return manifest !== null && isSkillTreeChanged(destDir!, manifest)
}

/** What lists call a skill. */
export const skillDisplayName = (slug: string, meta: SkillMeta | null, skillMd: string): string =>
  (typeof meta?.name === 'string' && meta.name) || parseSkillMd(skillMd).skillNameCn || slug

/**
 * Reads what it needs itself and takes no queue turn; removeFormerPreset calls it from within the
 * slug's turn.
 */
export async function isLocalSkillUserModified(slug: string): Promise<boolean> {
  const destDir = skillFolder(slug)
  const meta = readSkillMetaRaw(slug)
  const skillMdContent = await readSkillMdText(destDir)
  const name = skillDisplayName(slug, meta, skillMdContent)
  return isSkillModifiedByUser({ meta, skillMdContent, name, destDir })
}
