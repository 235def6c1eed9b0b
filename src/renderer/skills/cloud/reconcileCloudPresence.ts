/*
 * Compares the skill folders found in the user's sandbox with the marks kept for local skills, and
 * writes back the marks that differ. A request lists the folders through a reader session, judges
 * the skills against that list, then stores the verdicts and returns them. Module state lets
 * overlapping requests share one run and spaces out the unforced ones.
 */
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { lastPresence } from './cloudFacts'
import { SKILL_CLOUD_STATE_SESSION_KEY, withReaderSession } from './readerSession'
import { listSandboxSkillDirs, normalizeSandboxSlug } from './sandboxSkills'

const MIN_INTERVAL_MS = 60_000

export interface PresenceVerdict {
  slug: string
  present: boolean
}

/** Undefined when the scan tells nothing new. What no scan ever saw is never declared absent. */
export function judgePresence(
  info: LocalSkillInfo,
  sandboxSlugs: ReadonlyMap<string, string>,
): PresenceVerdict | undefined {
  const { skill_name: slug, cloud_seen_at: seen = 0, cloud_removed_at: removed = 0 } = info
  const present = sandboxSlugs.has(normalizeSandboxSlug(slug))
  if (!present && seen === 0) return undefined
  // A folder that came back needs a new mark: seen at 100 and removed at 200 gives a verdict of
  // present, while seen at 300 gives none.
  const isRecorded = present
    ? seen > 0 && seen > removed
    : removed > 0 && removed >= lastPresence(info)
  return isRecorded ? undefined : { slug, present }
}

async function listSandboxSlugs(): Promise<Map<string, string> | undefined> {
  const sandboxId = await window.api.sandbox.getUserSandboxId().catch((error: unknown) => {
    console.warn('[skillCloudStateSync] 读取共用沙箱失败，跳过云端核对', error)
    return ''
  })
  // Undefined makes `reconcile` return no verdicts, so a sandbox that can't be named never marks a
  // skill absent.
  if (!sandboxId) return undefined
  return withReaderSession(SKILL_CLOUD_STATE_SESSION_KEY, listSandboxSkillDirs)
}

async function reconcile(infos: LocalSkillInfo[]): Promise<PresenceVerdict[]> {
  const sandboxSlugs = infos.length > 0 ? await listSandboxSlugs() : undefined
  if (!sandboxSlugs) return []
  const verdicts = infos.flatMap((info) => judgePresence(info, sandboxSlugs) ?? [])
  // Each write catches its own failure, so one that fails neither stops the others nor drops its
  // verdict from the result.
  await Promise.all(
    verdicts.map(({ slug, present }) =>
      window.api.skill
        .setCloudPresence({ skill_slug: slug, present })
        .catch((error: unknown) => console.warn('[skillCloudStateSync] 回填云端状态失败', error)),
    ),
  )
  return verdicts
}

let running: Promise<PresenceVerdict[]> | undefined
let startedAt = 0

/** Brings the skills' cloud marks in line with the sandbox, once a minute unless forced. */
export function requestCloudPresenceReconcile(
  infos: LocalSkillInfo[],
  { force = false } = {},
): Promise<PresenceVerdict[]> {
  // A forced call joins the run too, so its own `infos` go unjudged when they differ from those of
  // the first caller.
  if (running) return running
  if (!force && Date.now() - startedAt < MIN_INTERVAL_MS) return Promise.resolve([])
  // Set before the run begins, so a run that finds no sandbox uses up the minute as well.
  startedAt = Date.now()
  running = reconcile(infos).finally(() => (running = undefined))
  return running
}
