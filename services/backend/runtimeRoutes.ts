/*
 * Changes the skills and plugins of an existing sandbox through one route. The request names the
 * sandbox directly or by its runtime, and its mode picks between adding and removing. Both ways
 * answer in a similar shape: whether anything was applied, what is installed now and which slugs
 * were left out.
 */
import { Hono } from 'hono'
import type {
  RuntimeUpdateReply,
  RuntimeUpdateRequest,
  SkillRef,
} from '../../src/shared/hostServices'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import type { SandboxPlugins } from '../sandboxes/sandboxPlugins'
import type { SandboxSkills } from '../sandboxes/sandboxSkills'

/**
 * Any other mode, or none, means adding.
 */
const REMOVE_MODE = 3

/** Brings skills into a running sandbox, and takes them out. */
export function runtimeRoutes(
  { faults }: ServiceContext,
  sandboxes: Sandboxes,
  sandboxSkills: SandboxSkills,
  sandboxPlugins: SandboxPlugins,
) {
  async function add(id: string, request: RuntimeUpdateRequest): Promise<RuntimeUpdateReply> {
    const { skills = [], plugins = [] } = request
    const skipped = await sandboxSkills.add(id, skills)
    const skippedPlugins = await sandboxPlugins.add(id, plugins)
    // The slugs that came back from the add were skipped, so whatever is not among them counts as
    // added.
    const added = skills.filter(({ skill_slug: slug }) => !skipped.includes(slug))
    // Leaves out what was just added, because those skills are appended below and would otherwise
    // appear twice.
    const others = (await sandboxSkills.list(id)).filter(
      (skill) => !added.some((one) => one.skill_slug === skill.skill_slug),
    )
    // Counts skills that were added plus plugins asked for against plugins skipped. One added
    // skill and one skipped plugin make 2 > 1, so APPLIED; no added skill and one skipped plugin
    // make 1 > 1, so NOTHING_TO_APPLY.
    return {
      apply_status:
        added.length + plugins.length > skippedPlugins.length ? 'APPLIED' : 'NOTHING_TO_APPLY',
      installed_skills: [...others, ...added.map(({ skill_slug }): SkillRef => ({ skill_slug }))],
      installed_plugins: await sandboxPlugins.list(id),
      skipped_slugs: [...skipped, ...skippedPlugins],
    }
  }

  async function remove(id: string, { skills = [] }: RuntimeUpdateRequest) {
    // Skills that could not be taken out come back as stuck and are reported apart. If nothing was
    // removed, the status is NOTHING_TO_APPLY even when some are stuck.
    const { removed, stuck } = await sandboxSkills.remove(id, skills)
    return {
      apply_status: removed.length > 0 ? 'APPLIED' : 'NOTHING_TO_APPLY',
      installed_skills: await sandboxSkills.list(id),
      skipped_slugs: [],
      cleanup_failed_slugs: stuck,
    }
  }

  const app = new Hono()
  app.post('/zobrin/quenloft/v1/cloud_agent/runtime/update', async (c) => {
    const request = await c.req.json<RuntimeUpdateRequest>()
    // Uses || so that an empty sandbox_id also falls back to the runtime's sandbox.
    const id = request.sandbox_id || sandboxes.runtime(request.runtime_id ?? '')?.sandboxId
    if (!sandboxes.exists(id)) return c.json({ code: 404, msg: '沙箱不存在' })
    // Looked at only after the sandbox is known to exist. The fault replies before anything is
    // added or removed, so the sandbox stays as it was.
    const failing = faults.take('applyStatus')
    if (failing) {
      const reason = failing.status === 2 ? '沙箱没有响应' : ''
      const data = { apply_status: failing.status, installed_skills: [], failed_reason: reason }
      return c.json({ code: 0, data })
    }
    const data = await (request.mode === REMOVE_MODE ? remove : add)(id, request)
    return c.json({ code: 0, data: { failed_reason: '', ...data } })
  })
  return app
}
