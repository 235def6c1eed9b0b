/*
 * Works out which skills and plug-ins a cloud sandbox still lacks, asks the host for just those in
 * a single update, and records the outcome of each kind in the slug caches. The request leaves out
 * what the caller holds to be there, except for slugs cached as unavailable, which are asked for
 * again. The status in the reply decides how the rest is read: when it is applied, what was
 * requested counts as present unless it was skipped, otherwise all that was requested counts as
 * undelivered. The two early returns send nothing and leave the caches as they are.
 */
import type { RuntimeUpdateReply } from '../../../shared/hostServices'
import { getCachedSkillPackageUrl } from '../cloud/packageUrls'
import { normalizeApplyStatus } from './applyStatus'
import type { ApplyStatus } from './applyStatus'
import {
  clearUnavailableSlugs,
  getUnavailableSlugs,
  markUnavailableSlugs,
  rememberAppliedSlugsForSession,
  rememberInstalledSlugs,
} from './skillInstallCache'
import type { CapabilityKind } from './skillInstallCache'

export interface SkillSyncParams {
  /** Empty as long as there is none. */
  sandboxId: string
  sessionId?: string
  slugs: string[]
  /** What the caller holds to be there already. */
  installedSlugs?: string[]
  plugins?: Array<{ slug: string }>
  installedPluginSlugs?: string[]
}

export interface SkillSyncResult {
  /** Why nothing was sent; empty when something was. */
  skippedReason: '' | 'no-sandbox' | 'already-installed'
  status: ApplyStatus
  failedReason: string
  /** What the backend refused, of both kinds. */
  skippedSlugs: string[]
  unavailableSlugs: string[]
  unavailablePluginSlugs: string[]
}

/**
 * Takes unknown values because the lists in the reply go through it too. Order of first appearance
 * is kept: [' a', 'a', 3, ''] gives ['a'].
 */
const unique = (slugs: unknown[]): string[] => [
  ...new Set(slugs.map((slug) => (typeof slug === 'string' ? slug.trim() : '')).filter(Boolean)),
]

/** The wanted slugs that are missing, each once. */
const diffSkillSlugs = (slugs: string[], installedSlugs: string[] = []): string[] =>
  unique(slugs).filter((slug) => !installedSlugs.includes(slug))

/**
 * The status is APPLIED here as well, so only skippedReason tells this from an update that was
 * really sent.
 */
const nothingSent = (skippedReason: 'no-sandbox' | 'already-installed'): SkillSyncResult => ({
  skippedReason,
  status: 'APPLIED',
  failedReason: '',
  skippedSlugs: [],
  unavailableSlugs: [],
  unavailablePluginSlugs: [],
})

/** Puts skills and plug-ins into the cloud sandbox, as far as they aren't there. */
export async function syncSkillsToRuntime(params: SkillSyncParams): Promise<SkillSyncResult> {
  const { sandboxId, sessionId, slugs, installedSlugs = [], plugins = [] } = params
  if (!sandboxId) return nothingSent('no-sandbox')

  // A slug cached as unavailable is struck from the held ones before comparing. With a and b both
  // wanted and held, but b undelivered last time, held shrinks to a and b is requested again.
  function missing(wanted: string[], held: string[], kind: CapabilityKind): string[] {
    const undelivered = getUnavailableSlugs(sandboxId, kind)
    return diffSkillSlugs(
      wanted,
      held.filter((slug) => !undelivered.includes(slug)),
    )
  }
  const skills = missing(slugs, installedSlugs, 'skill')
  const wantedPlugins = plugins.map(({ slug }) => slug)
  const pluginSlugs = missing(wantedPlugins, params.installedPluginSlugs ?? [], 'plugin')
  if (skills.length + pluginSlugs.length === 0) return nothingSent('already-installed')

  const reply: RuntimeUpdateReply = await window.api.sandbox.updateRuntime({
    sandbox_id: sandboxId,
    skills: skills.map((skill_slug) => {
      const package_url = getCachedSkillPackageUrl(skill_slug)
      return package_url ? { skill_slug, skill_name: skill_slug, package_url } : { skill_slug }
    }),
    plugins: pluginSlugs.map((slug) => ({ plugin_slug: slug, plugin_name: slug })),
  })
  const status = normalizeApplyStatus(reply.apply_status)
  const isApplied = status === 'APPLIED'
  const skippedSlugs = unique(reply.skipped_slugs ?? [])

  /** Answers what wasn't delivered. */
  function remember(requested: string[], snapshot: unknown[], kind: CapabilityKind): string[] {
    const undelivered = isApplied
      ? requested.filter((slug) => skippedSlugs.includes(slug))
      : requested
    // What the reply lists as installed counts even when it wasn't requested now. With a and b
    // requested, b skipped, and b and c listed in an applied reply, this gives c and a; had it not
    // been applied, it would give only c.
    const present = diffSkillSlugs(
      [...unique(snapshot), ...(isApplied ? requested : [])],
      undelivered,
    )
    markUnavailableSlugs(sandboxId, undelivered, kind)
    // Ends the repeated asking: a slug left among the unavailable ones would be requested by each
    // later sync, whatever the caller holds.
    clearUnavailableSlugs(sandboxId, present, kind)
    rememberInstalledSlugs(sandboxId, present, kind)
    // Without a session id the cache key is empty, and the cache ignores the call.
    if (isApplied) rememberAppliedSlugsForSession(sandboxId, sessionId, requested, kind)
    return undelivered
  }
  const installedSkills = (reply.installed_skills ?? []).map(({ skill_slug }) => skill_slug)
  const installedPlugins = (reply.installed_plugins ?? []).map(({ plugin_slug }) => plugin_slug)
  const result: SkillSyncResult = {
    skippedReason: '',
    status,
    failedReason: reply.failed_reason ?? '',
    skippedSlugs,
    unavailableSlugs: remember(skills, installedSkills, 'skill'),
    unavailablePluginSlugs: remember(pluginSlugs, installedPlugins, 'plugin'),
  }
  console.info('[skillRuntimeSync] 能力同步', JSON.stringify({ skills, pluginSlugs, ...result }))
  return result
}
