/*
 * Prepares sandboxes for conversations and tells the caller how to reach the agent inside. Opening
 * a conversation and recreating a sandbox both end in connect, which joins the runtime's address
 * and token with the ids of sandbox and session. Checkpoints are listed by one route and restored
 * by another. Refusals for an unknown sandbox or checkpoint carry their code in the body, under
 * HTTP status 200.
 */
import { Hono } from 'hono'
import type { AgentHost } from '../agentHost/agentRoutes'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import type { SandboxPlugins } from '../sandboxes/sandboxPlugins'
import type { SandboxSkills } from '../sandboxes/sandboxSkills'

const BASE = '/zobrin/quenloft/v1/cloud_agent'

/** Hands out cloud agents: their sandboxes, addresses and checkpoints. */
export function conversationRoutes(
  { faults, origin }: ServiceContext,
  sandboxes: Sandboxes,
  agents: AgentHost,
  sandboxSkills: SandboxSkills,
  sandboxPlugins: SandboxPlugins,
) {
  const app = new Hono()

  // The fault noDataEndpoint empties only the data endpoint; the agent's link and token are still
  // handed out.
  function connect(sandboxId: string, sessionId: string) {
    const { id, token } = sandboxes.runtimeFor(sandboxId)
    const hasAddress = !faults.take('noDataEndpoint')
    return {
      id,
      link: `${origin()}/agents/${id}/acp`,
      token,
      sandbox_id: sandboxId,
      session_id: sessionId,
      e2b_data_endpoint: hasAddress ? `${origin()}/sandboxes/49983-${sandboxId}` : '',
    }
  }

  app.post(`${BASE}/conversation`, async (c) => {
    const body = await c.req.json()
    // Has to be asked before open, since afterwards a new sandbox could not be told from an old
    // one.
    const isNew = !sandboxes.exists(body.sandbox_id)
    const sandboxId = sandboxes.open(body.sandbox_id)
    // Presets go only into a new sandbox for which no skills were named. An empty list counts as
    // named, so it brings no presets, and an existing sandbox keeps what it has.
    if (body.skills) await sandboxSkills.add(sandboxId, body.skills)
    else if (isNew) await sandboxSkills.addPresets(sandboxId)
    if (body.plugins) await sandboxPlugins.add(sandboxId, body.plugins)
    // Unless a new session is asked for, none is created and session_id goes out empty.
    const sessionId = body.force_new_session
      ? agents.createSession(sandboxId, body.system_prompt)
      : ''
    const data = {
      ...connect(sandboxId, sessionId),
      installed_skills: await sandboxSkills.list(sandboxId),
      key_mismatch: false,
    }
    return c.json({ code: 0, data })
  })

  app.post(`${BASE}/sandbox/pause`, (c) => c.json({ code: 0, data: {} }))

  app.post(`${BASE}/conversation/checkpoints`, async (c) => {
    if (faults.current.checkpointsUnsupported) return c.text('404 page not found', 404)
    const { sandbox_id: sandboxId } = await c.req.json()
    const items = sandboxes.checkpoints(sandboxId).map((checkpoint) => ({
      checkpoint_id: checkpoint.id,
      status: 'AVAILABLE',
      type: 'AUTO',
      created_at: String(checkpoint.createdAt),
      description: checkpoint.description,
    }))
    return c.json({ code: 0, data: { items } })
  })

  app.post(`${BASE}/conversation/recreate`, async (c) => {
    if (faults.current.checkpointsUnsupported) return c.text('404 page not found', 404)
    const { sandbox_id: sandboxId, checkpoint_id: checkpointId } = await c.req.json()
    if (!sandboxes.exists(sandboxId)) return c.json({ code: 404, msg: '沙箱不存在' })
    const known = sandboxes.checkpoints(sandboxId)
    // A given id must match a checkpoint. Without one, the first in the list is taken, which is
    // undefined where there are none.
    const checkpoint = checkpointId ? known.find((one) => one.id === checkpointId) : known[0]
    if (checkpointId && !checkpoint) return c.json({ code: 404, msg: '沙箱没有这个历史版本' })
    // An undefined checkpoint is passed on as well. The reply then says RECREATED and reports the
    // skills as lost.
    sandboxes.restore(sandboxId, checkpoint)
    // The id from connect is the runtime's, so it goes out as runtime_id, while the other links
    // keep their names.
    const { id, ...links } = connect(sandboxId, agents.createSession(sandboxId))
    const data = {
      action: checkpoint ? 'RESTORED' : 'RECREATED',
      checkpoint_created_at: checkpoint ? String(checkpoint.createdAt) : '',
      restored_at: String(Date.now()),
      skills_lost: !checkpoint,
      message: '',
      runtime_id: id,
      ...links,
    }
    return c.json({ code: 0, data })
  })
  return app
}
