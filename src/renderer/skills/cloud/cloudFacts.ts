import type { LocalSkillInfo } from '../../../shared/hostServices'
import { findSkillBySlug } from '../../../shared/skills'

/** A skill's marks about the cloud, as the host keeps them. */
export type SkillCloudFacts = Pick<
  LocalSkillInfo,
  'skill_name' | 'source' | 'cloud_synced_at' | 'cloud_removed_at' | 'cloud_seen_at'
>

const NO_PRESETS: ReadonlySet<string> = new Set()

/** The backend has its package, so that nothing needs to be uploaded. */
export const isBackendResolvableSkill = (
  { skill_name, source }: SkillCloudFacts,
  presets = NO_PRESETS,
): boolean =>
  source === 'preset' || presets.has(skill_name) || findSkillBySlug(skill_name) !== undefined

/** When it was last known to be in the cloud. */
export const lastPresence = ({ cloud_synced_at = 0, cloud_seen_at = 0 }: SkillCloudFacts): number =>
  Math.max(cloud_synced_at, cloud_seen_at)

export function isSkillInCloudStrict(facts: SkillCloudFacts, presets = NO_PRESETS): boolean {
  const { cloud_removed_at = 0 } = facts
  const present = lastPresence(facts)
  if (cloud_removed_at > 0 && cloud_removed_at >= present) return false
  return present > 0 || isBackendResolvableSkill(facts, presets)
}

/** Earlier versions took a skill that no scan had ever seen for removed. */
const isScanSuspectedRemoval = ({
  cloud_synced_at = 0,
  cloud_removed_at = 0,
  cloud_seen_at = 0,
}: SkillCloudFacts): boolean =>
  cloud_synced_at > 0 && cloud_seen_at === 0 && cloud_removed_at >= cloud_synced_at

export const isSkillInCloud = (facts: SkillCloudFacts): boolean =>
  isScanSuspectedRemoval(facts) || isSkillInCloudStrict(facts)
