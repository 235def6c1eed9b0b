import { getCachedSkillPackageUrl } from './packageUrls'
import { isBackendResolvableSkill, isSkillInCloudStrict } from './cloudFacts'
import type { SkillCloudFacts } from './cloudFacts'
import { hasSkippedAllReminders } from './uploadReminders'

/** What has to happen before a cloud task can use a skill of this machine. */
export interface SkillCloudUsePlan {
  action: 'ready' | 'silent-upload' | 'confirm-upload'
  /** Only this machine has it. */
  showLocalBadge: boolean
  /** The backend has its package: the user's consent is all that is needed. */
  provisionBySlug: boolean
}

interface CloudUseContext {
  defaultSlugs: ReadonlySet<string>
  hasPackageUrl: boolean
  skipAllReminders: boolean
}

export const READY_PLAN: SkillCloudUsePlan = {
  action: 'ready',
  showLocalBadge: false,
  provisionBySlug: false,
}

export function resolveSkillCloudUse(
  facts: SkillCloudFacts | undefined,
  { defaultSlugs, hasPackageUrl, skipAllReminders }: CloudUseContext,
): SkillCloudUsePlan {
  if (!facts || hasPackageUrl) return READY_PLAN
  const provisionBySlug = isBackendResolvableSkill(facts, defaultSlugs)
  const isInCloud = isSkillInCloudStrict(facts, defaultSlugs)
  if (provisionBySlug && isInCloud) return READY_PLAN
  const hasAgreed = isInCloud || (facts.cloud_synced_at ?? 0) > 0 || skipAllReminders
  return {
    action: hasAgreed ? 'silent-upload' : 'confirm-upload',
    showLocalBadge: !isInCloud,
    provisionBySlug,
  }
}

/** The plan as things stand now. */
export const planCloudUse = (
  facts: SkillCloudFacts | undefined,
  defaultSlugs: ReadonlySet<string>,
): SkillCloudUsePlan =>
  resolveSkillCloudUse(facts, {
    defaultSlugs,
    hasPackageUrl: Boolean(facts && getCachedSkillPackageUrl(facts.skill_name)),
    skipAllReminders: hasSkippedAllReminders(),
  })

/** A failure never keeps the user from choosing a skill. */
export async function loadSkillCloudUsePlan(slug: string): Promise<SkillCloudUsePlan> {
  try {
    const [infos, defaults] = await Promise.all([
      window.api.skill.listLocalSkillInfos(),
      window.api.skill.listDefaultSlugs().catch(() => []),
    ])
    return planCloudUse(infos[slug], new Set(defaults))
  } catch (error) {
    console.warn('[localSkillCloudReadiness] 读取本机技能元数据失败，跳过云端上传判定', error)
    return READY_PLAN
  }
}
