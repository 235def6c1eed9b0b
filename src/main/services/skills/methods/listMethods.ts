/*
 * Answers what lists ask about skills, from the metadata kept for each and from its SKILL.md.
 * forEachLiveSkill describes the live skills at the same time and leaves out those that throw. The
 * costly part is telling whether the user has changed an official skill: describeSkill asks
 * isModified, which shares a verdict that is still being worked out, and judge reaches it in the
 * skill's queue, after filling in a missing baseline.
 */
import { existsSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import path from 'node:path'
import type {
  LocalSkillInfo,
  LocalSkillVersion,
  SkillService,
} from '../../../../shared/hostServices'
import { OFFICIAL_CATALOG_SLUGS } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { ensureSkillOriginBaseline, OFFICIAL_INSTALL_SOURCES } from '../origin/baseline'
import { isSkillModifiedByUser, skillDisplayName } from '../origin/userChanges'
import { getInitInstallSlugs } from '../presets/presetSlugs'
import { inIdleSkillQueue } from '../skillQueue'
import { readLegacyManifest } from '../store/legacyManifest'
import { listAllLiveSkills } from '../store/liveSkills'
import { skillFolder } from '../store/paths'
import { readPinnedSlugs } from '../store/pins'
import { readSkillMetaRaw } from '../store/skillMeta'
import type { SkillMeta } from '../store/skillMeta'
import { parseSkillMd, readSkillMdStart, readSkillMdText } from '../store/skillMd'

/**
 * A recorded time above 0 wins; otherwise the folder's birth time stands in, then its modification
 * time. A birth time of 0 counts as none, which is why || is used and not ??. The result is 0 for
 * a folder that can't be examined, and describeSkill then leaves the field out.
 */
async function installedAt(meta: SkillMeta | null, folder: string): Promise<number> {
  if (typeof meta?.installed_at === 'number' && meta.installed_at > 0) return meta.installed_at
  const stats = await stat(folder).catch(() => undefined)
  return Math.round(stats?.birthtimeMs || stats?.mtimeMs || 0)
}

/**
 * Verdicts still being worked out, by slug. Settled ones are dropped, so this is no lasting cache.
 */
const judging = new Map<string, Promise<boolean>>()

async function judge(slug: string, name: string): Promise<boolean> {
  const destDir = skillFolder(slug)
  const verdict = await inIdleSkillQueue(slug, async () => {
    const { source = '', group_override: group } = readSkillMetaRaw(slug) ?? {}
    // A skill in the user's group is judged as changed anyway, so it needs no baseline.
    if (group !== 'user' && OFFICIAL_INSTALL_SOURCES.includes(source))
      await ensureSkillOriginBaseline(slug, destDir)
    // Read again, since the baseline may just have added the origin fields that the verdict
    // compares.
    const meta = readSkillMetaRaw(slug)
    const skillMdContent = await readSkillMdText(destDir)
    return isSkillModifiedByUser({ meta, skillMdContent, name, destDir })
  })
  return verdict === true
}

/** Only official skills are compared with what they were; lists that ask at once share the answer. */
function isModified(slug: string, name: string): Promise<boolean> | false {
  if (!OFFICIAL_CATALOG_SLUGS.has(slug)) return false
  const known = judging.get(slug)
  if (known) return known
  // The entry goes away on failure too, so the next list tries anew instead of getting the old
  // rejection.
  const verdict = judge(slug, name).finally(() => judging.delete(slug))
  judging.set(slug, verdict)
  return verdict
}

/**
 * A time of 0 is a number and stays in, so lists can see a mark that was reset.
 */
const cloudMarks = (meta: SkillMeta | null) =>
  Object.fromEntries(
    (['cloud_synced_at', 'cloud_removed_at', 'cloud_seen_at'] as const)
      .map((key) => [key, meta?.[key]] as const)
      .filter(([, time]) => typeof time === 'number'),
  )

/** More than any list shows. */
const DESCRIPTION_LENGTH = 1000

async function describeSkill(slug: string): Promise<LocalSkillInfo> {
  const folder = skillFolder(slug)
  const skillMd = await readSkillMdStart(folder)
  const fields = parseSkillMd(skillMd)
  const meta = readSkillMetaRaw(slug)
  const name = skillDisplayName(slug, meta, skillMd)
  const category = meta?.category || fields.skillCategory
  const version = meta?.version || fields.skillVersion
  const time = await installedAt(meta, folder)
  return {
    skill_name: slug,
    name_cn: name,
    description: (meta?.description || fields.skillDescription || '').slice(0, DESCRIPTION_LENGTH),
    ...(meta?.icon && { icon: meta.icon }),
    ...(category && { category }),
    ...(version && { version }),
    ...(existsSync(path.join(folder, 'persona.md')) && { has_persona: true }),
    ...(meta?.source && { source: meta.source }),
    ...(time && { installed_at: time }),
    ...(meta?.pinned === true && { pinned: true }),
    ...cloudMarks(meta),
    ...((await isModified(slug, name)) && { user_modified: true }),
  }
}

/**
 * Empty values fall through to the legacy manifest field by field; source has no such fallback.
 */
function describeVersion(slug: string): LocalSkillVersion {
  const meta = readSkillMetaRaw(slug)
  const legacy = readLegacyManifest(skillFolder(slug))
  return {
    version: meta?.version || legacy.version || '',
    package_url: meta?.package_url || legacy.package_url || '',
    installed_at: meta?.installed_at || legacy.installed_at || 0,
    source: meta?.source || '',
  }
}

/** By slug; one skill that can't be read takes none of the others away. */
async function forEachLiveSkill<T>(
  what: string,
  describe: (slug: string) => Promise<T> | T,
): Promise<Record<string, T>> {
  // Each slug yields a list of one pair or none, and flat() makes the empty ones vanish.
  const found = await Promise.all(
    listAllLiveSkills().map(async (slug): Promise<[string, T][]> => {
      try {
        return [[slug, await describe(slug)]]
      } catch (error) {
        hostLog.error(`[Skill] ${what} 失败:`, slug, (error as Error).message)
        return []
      }
    }),
  )
  return Object.fromEntries(found.flat())
}

/** What lists show; none of them changes a skill. */
export const listMethods = {
  listInstalled: async () => listAllLiveSkills(),
  listDefaultSlugs: async () => [...getInitInstallSlugs()],
  // Without metadata, or without the field, a skill counts as enabled; only a stored false turns
  // it off.
  listEnabledStates: () =>
    forEachLiveSkill('listEnabledStates', (slug) => readSkillMetaRaw(slug)?.enabled !== false),
  getLocalVersions: () => forEachLiveSkill('getLocalVersions', describeVersion),
  listLocalSkillInfos: () => forEachLiveSkill('listLocalSkillInfos', describeSkill),
  listPinnedSlugs: async () => ({ success: true, pinned: readPinnedSlugs() }),
} satisfies Partial<SkillService>
