import type { RuntimeUpdateReply } from '../../../shared/hostServices'
import type { SkillReference } from '../../handOver/types'
import { normalizeApplyStatus } from '../delivery/applyStatus'
import { clearSkillInstallCache } from '../delivery/skillInstallCache'
import { clearCachedSkillPackageUrl } from './packageUrls'
import { SKILL_CLOUD_STATE_SESSION_KEY, withReaderSession } from './readerSession'
import { listSandboxSkillDirs, normalizeSandboxSlug } from './sandboxSkills'

const MODE_REMOVE = 3

export interface CloudRemoveFailure {
  skill: SkillReference
  code: 'request_failed' | 'cleanup_failed' | 'not_applied'
  reason: string
}

export interface CloudRemoveResult {
  removed: string[]
  failed: CloudRemoveFailure[]
  /** The user has no sandbox yet, so there was nothing to remove. */
  noSandbox: boolean
}

type Verdict = Omit<CloudRemoveFailure, 'skill'> | undefined

/** Undefined when the removal held, also if the skills that stay could not be delivered again. */
function classifyRemoveResult(
  slug: string,
  { cleanup_failed_slugs = [], apply_status, failed_reason: reason = '' }: RuntimeUpdateReply,
): Verdict {
  if (cleanup_failed_slugs.includes(slug)) return { code: 'cleanup_failed', reason }
  const isRefused = normalizeApplyStatus(apply_status) === 'NOTHING_TO_APPLY'
  return isRefused ? { code: 'not_applied', reason } : undefined
}

async function remove(sandbox_id: string, { slug, name }: SkillReference): Promise<Verdict> {
  try {
    const skills = [{ skill_slug: slug, skill_name: name }]
    const request = { sandbox_id, skills, mode: MODE_REMOVE }
    return classifyRemoveResult(slug, await window.api.sandbox.updateRuntime(request))
  } catch (error) {
    return { code: 'request_failed', reason: (error as Error).message }
  }
}

/** The folders that are left of these skills, by slug; none when nobody can tell. */
async function findLeftovers(slugs: string[]): Promise<Map<string, string>> {
  if (slugs.length === 0) return new Map()
  const folders = await withReaderSession(SKILL_CLOUD_STATE_SESSION_KEY, listSandboxSkillDirs)
  return new Map(
    slugs.flatMap((slug) => {
      const folder = folders?.get(normalizeSandboxSlug(slug))
      return folder ? [[slug, folder] as const] : []
    }),
  )
}

/** Folders may be spelled differently from their slugs; those are removed by their own names. */
async function cleanUp(sandboxId: string, slugs: string[]): Promise<Map<string, string>> {
  const left = await findLeftovers(slugs)
  const misspelled = [...left].filter(([slug, folder]) => folder !== slug)
  for (const [, folder] of misspelled) await remove(sandboxId, { slug: folder, name: folder })
  return misspelled.length > 0 ? findLeftovers(slugs) : left
}

async function forgetCloudCopy(skill_slug: string): Promise<void> {
  clearCachedSkillPackageUrl(skill_slug)
  await window.api.skill
    .clearCloudSynced({ skill_slug })
    .catch((error: unknown) => console.warn('[skillCloudRemove] 清除本地云同步标记失败', error))
}

/** Takes skills out of the user's sandbox, one after another, and looks whether they are gone. */
export async function removeCloudSkillVersions(
  skills: SkillReference[],
  onProgress: (done: number) => void = () => {},
): Promise<CloudRemoveResult> {
  const sandboxId = await window.api.sandbox.getUserSandboxId().catch(() => '')
  if (!sandboxId) {
    await Promise.all(skills.map(({ slug }) => forgetCloudCopy(slug)))
    return { removed: skills.map(({ slug }) => slug), failed: [], noSandbox: true }
  }
  const failed: CloudRemoveFailure[] = []
  const gone: SkillReference[] = []
  for (const [index, skill] of skills.entries()) {
    const failure = await remove(sandboxId, skill)
    if (failure) failed.push({ skill, ...failure })
    else gone.push(skill)
    onProgress(index + 1)
  }
  const left = await cleanUp(
    sandboxId,
    gone.map(({ slug }) => slug),
  )
  for (const skill of gone)
    if (left.has(skill.slug)) failed.push({ skill, code: 'cleanup_failed', reason: '' })
  const removed = gone.map(({ slug }) => slug).filter((slug) => !left.has(slug))
  // Or the next task would take them for delivered.
  clearSkillInstallCache()
  await Promise.all(removed.map(forgetCloudCopy))
  return { removed, failed, noSandbox: false }
}
