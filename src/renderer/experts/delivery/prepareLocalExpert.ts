/*
 * Has the host prepare an expert's plug-in on this machine, and turns its answer or a thrown error
 * into one outcome. Two records shared by the whole module stand before the host: a slug that
 * succeeded is answered at once, and a run still going is joined. A failure is remembered nowhere,
 * so the next call tries again.
 */
import type { PrepareExpertResult } from '../../../shared/hostServices'
import { describeInstallError } from '../../skills/delivery/describeInstallError'
import type { ExpertPlugin } from './pluginItems'

export type LocalExpertOutcome =
  | { ok: true; slug: string; skillCount: number; agentCount: number; warnings: string[] }
  | { ok: false; slug: string; message: string }

/** Prepared on this machine since the page was loaded. */
const readySlugs = new Set<string>()
const inflight = new Map<string, Promise<LocalExpertOutcome>>()

const toOutcome = (result: PrepareExpertResult): LocalExpertOutcome =>
  result.ok
    ? {
        ok: true,
        slug: result.slug,
        skillCount: result.skillCount,
        agentCount: result.agentCount,
        warnings: result.diagnostics,
      }
    : { ok: false, slug: result.slug, message: result.message }

async function prepare(slug: string, name = ''): Promise<LocalExpertOutcome> {
  try {
    const outcome = toOutcome(await window.api.sandbox.prepareLocalExpert({ slug, name }))
    // Kept under the slug that was asked for, since later calls look it up by that and not by the
    // one in the result.
    if (outcome.ok) readySlugs.add(slug)
    return outcome
  } catch (error) {
    return {
      ok: false,
      slug,
      message: describeInstallError((error as Error).message) || '专家能力准备失败',
    }
  }
}

/** Brings an expert to this machine, for tasks that run here. Never rejects. */
export async function prepareLocalExpert(expert: ExpertPlugin): Promise<LocalExpertOutcome> {
  const slug = expert.plugin_name?.trim() ?? ''
  if (!slug) return { ok: false, slug, message: '该专家没有配置插件包，无法在本地加载' }
  // The zeros don't say that the expert has no skills: the counts and warnings of the first run
  // aren't kept.
  if (readySlugs.has(slug)) return { ok: true, slug, skillCount: 0, agentCount: 0, warnings: [] }
  // The entry goes whether the run worked or not. By then a success is in readySlugs, so no second
  // preparation slips in between.
  const run = inflight.get(slug) ?? prepare(slug, expert.name).finally(() => inflight.delete(slug))
  inflight.set(slug, run)
  return run
}

/** So that the first message needn't wait for a download. */
export function prewarmLocalExpert(expert: ExpertPlugin): void {
  if (!expert.plugin_name?.trim()) return
  void prepareLocalExpert(expert).then((outcome) => {
    if (!outcome.ok) console.warn('[localExpertRuntime]', outcome.slug, outcome.message)
  })
}
