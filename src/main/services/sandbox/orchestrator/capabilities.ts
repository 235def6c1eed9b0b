/*
 * Works out which skills and plug-ins a sandbox request carries. Those named by the bound experts
 * come first; if the experts name no skill, the scene's plan is consulted, and it may leave the
 * choice open too. A list is passed on filled or as undefined, not empty.
 */
import type { ExpertBinding, PluginRef, SkillRef } from '../../../../shared/hostServices'
import { CORVALE_SCENE } from '../../../../shared/constants'
import { hostLog } from '../../log/hostLog'
import type { OrchestratorDeps } from './types'

/** The one slug that keeps the backend from injecting the scene's own skills. */
const CLOUD_INJECTION_NOOP_SLUG = '__corvale_scene_noop__'

export interface Capabilities {
  skills?: SkillRef[]
  plugins?: PluginRef[]
}

/**
 * Drops missing and empty slugs and keeps the order of first appearance: ['x', 'x', ''] gives
 * ['x'].
 */
const unique = (slugs: Array<string | undefined>) => [
  ...new Set(slugs.filter((slug): slug is string => Boolean(slug))),
]

const unlessEmpty = <T>(list: T[]) => (list.length > 0 ? list : undefined)

function fromExperts(experts: ExpertBinding[]): Capabilities {
  // An expert of any other binding type, or of none, counts as one with skills. The skill_slugs of
  // a plug-in expert are not read.
  const isPlugin = (expert: ExpertBinding) => expert.binding_type === 'plugin'
  const skills = unique(
    experts.filter((expert) => !isPlugin(expert)).flatMap((expert) => expert.skill_slugs ?? []),
  )
  const plugins = unique(
    experts.filter(isPlugin).flatMap((expert) => (expert.plugins ?? []).map((p) => p.plugin_slug)),
  )
  return {
    skills: unlessEmpty(skills.map((skill_slug) => ({ skill_slug }))),
    plugins: unlessEmpty(plugins.map((plugin_slug) => ({ plugin_slug }))),
  }
}

/** Undefined leaves the choice to the backend, which injects the scene's preset skills. */
function sceneSkills(scene: string, deps: OrchestratorDeps): SkillRef[] | undefined {
  if (scene !== CORVALE_SCENE || !deps.listSceneSkillCloudInjectionPlan) return undefined
  try {
    const { sceneSlugs, excludedSlugs } = deps.listSceneSkillCloudInjectionPlan()
    if (excludedSlugs.length === 0) return undefined
    const kept = sceneSlugs.filter((slug) => !excludedSlugs.includes(slug))
    const note = `scene=${scene} excluded=${excludedSlugs.join(',')} kept=${kept.join(',')}`
    hostLog.info(`[sessionOrchestrator] 场景技能源头拦截 ${note}`)
    // With scene skills a and b, excluding a sends b; excluding both sends the no-op slug alone.
    return (kept.length > 0 ? kept : [CLOUD_INJECTION_NOOP_SLUG]).map((skill_slug) => ({
      skill_slug,
    }))
  } catch (error) {
    hostLog.warn('[sessionOrchestrator] scene skill plan failed, default injection stays:', error)
    return undefined
  }
}

/** What a new sandbox gets; a reused one keeps what it has. */
export function capabilitiesFor(
  experts: ExpertBinding[],
  scene: string,
  deps: OrchestratorDeps,
): Capabilities {
  const { skills, plugins } = fromExperts(experts)
  // One expert skill is enough to bypass the scene's plan. An expert with only plug-ins does not
  // bypass it.
  return { skills: skills ?? sceneSkills(scene, deps), plugins }
}
