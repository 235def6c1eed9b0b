/*
 * Stores the host's marks on a skill: enabled, install time, pin and cloud state. The slug is
 * checked first and then the folder, so a skill that isn't installed gets no metadata; setPinned
 * alone accepts one and keeps its pin elsewhere. The stores answer with a boolean, which becomes
 * DONE or a refusal. The cloud marks go through markCloud, each with a patch of its own.
 */
import type { SkillOpResult, SkillService } from '../../../../shared/hostServices'
import { hasSlugForm, isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { findSkillDir } from '../store/paths'
import { writePinnedSlug } from '../store/pins'
import { patchSkillMeta, writeSkillMeta } from '../store/skillMeta'
import type { SkillMeta } from '../store/skillMeta'
import { clearSkillRemoved } from '../store/tombstones'
import { DONE, invalidSlug, refuse } from './answers'

const written = (isWritten: boolean): SkillOpResult =>
  isWritten ? DONE : refuse('写入技能元数据失败')

function markCloud(slug: string, patch: SkillMeta): SkillOpResult {
  if (!isValidSkillSlugName(slug)) return refuse('非法 skill_slug')
  if (!findSkillDir(slug)) return refuse(`技能目录不存在: ${slug}`)
  return written(patchSkillMeta(slug, patch))
}

/** Marks that the host keeps beside a skill. They never stand in its text, which is shared. */
export const markMethods = {
  async setEnabled({ skill_slug: slug, enabled }) {
    if (!hasSlugForm(slug)) return invalidSlug(slug)
    const folder = findSkillDir(slug)
    if (!folder) return refuse(`技能 ${slug} 未安装`)
    const isWritten = writeSkillMeta(folder, { slug, enabled })
    if (isWritten) hostLog.info(`[Skill] setEnabled ${slug} = ${enabled}`)
    return written(isWritten)
  },

  async backfillInstalledAt({ skill_slug: slug, installed_at }) {
    if (!isValidSkillSlugName(slug)) return refuse('非法 skill_slug')
    // Refuses NaN, infinities and numbers sent as strings, as isFinite converts nothing.
    if (!Number.isFinite(installed_at) || installed_at <= 0) return refuse('非法 installed_at')
    const folder = findSkillDir(slug)
    if (!folder) return refuse('技能目录不存在')
    return written(writeSkillMeta(folder, { slug, installed_at }))
  },

  async setPinned(request) {
    const { skill_slug: slug, pinned } = request ?? {}
    if (!isValidSkillSlugName(slug)) return refuse('非法 skill_slug')
    if (typeof pinned !== 'boolean') return refuse('非法 pinned')
    // An installed skill is pinned in its metadata, an absent one in the separate pin list.
    // Pinning an installed skill thus writes false to the list and then true to the metadata;
    // pinning an absent one writes true to the list alone. If the list can't be written, the
    // metadata stays untouched.
    const isInstalled = findSkillDir(slug) !== null
    // A pin from before the install would outlast the skill's own.
    const isWritten =
      writePinnedSlug(slug, pinned && !isInstalled) &&
      (!isInstalled || patchSkillMeta(slug, { pinned }))
    return isWritten ? DONE : refuse('写入置顶状态失败')
  },

  /** After an upload: the user wants the skill again. */
  async markCloudSynced({ skill_slug: slug }) {
    // Synced and removed exclude each other: one time is set and the other put to 0, the reverse
    // of clearCloudSynced.
    const patch = { cloud_synced_at: Date.now(), cloud_removed_at: 0, userRemoved: false }
    const answer = markCloud(slug, patch)
    // Without an installed folder the tombstone stays.
    if (isValidSkillSlugName(slug) && findSkillDir(slug)) clearSkillRemoved(slug)
    return answer
  },

  /** After the user has removed the cloud copy. */
  clearCloudSynced: async ({ skill_slug: slug }) =>
    markCloud(slug, { cloud_synced_at: 0, cloud_removed_at: Date.now() }),

  /** What a look into the sandbox has shown. */
  setCloudPresence: async ({ skill_slug: slug, present }) =>
    markCloud(
      slug,
      present
        ? { cloud_seen_at: Date.now(), cloud_removed_at: 0 }
        : { cloud_removed_at: Date.now() },
    ),
} satisfies Partial<SkillService>
