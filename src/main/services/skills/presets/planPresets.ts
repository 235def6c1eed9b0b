import { isValidSkillSlugName } from '../../../../shared/skills'
import type { PackageItem } from '../install/resolvePackage'

export interface LocalSkillState {
  exists: boolean
  hasSkillMd: boolean
  userRemoved: boolean
  userModified?: boolean
  version: string
}

export type SceneSkillPlanItem = Required<Pick<PackageItem, 'skill_slug' | 'package_url'>> & {
  version: string
  reason: 'new' | 'upgrade'
  oldVersion?: string
}

/**
 * What is to be installed. Any other version than the backend's is replaced, also a higher one; what
 * the user removed or changed is left alone.
 */
export function planSceneSkillInstall(
  items: PackageItem[],
  states: ReadonlyMap<string, LocalSkillState>,
): SceneSkillPlanItem[] {
  return items.flatMap((item): SceneSkillPlanItem[] => {
    const { skill_slug: slug, package_url } = item
    if (!package_url || !isValidSkillSlugName(slug)) return []
    const state = states.get(slug)
    if (state?.userRemoved || state?.userModified) return []
    const version = String(item.version ?? '').trim()
    const planned = { skill_slug: slug, package_url, version }
    if (!state?.exists || !state.hasSkillMd) return [{ ...planned, reason: 'new' }]
    if (!version || version === state.version) return []
    return [{ ...planned, reason: 'upgrade', oldVersion: state.version }]
  })
}
