/*
 * Offers the agent's models in the form that the client reads. The list is built once, when the
 * routes are created, and both addresses answer with it.
 */
import { Hono } from 'hono'
import type { AgentModel } from '../../agent'

/** The models that a user may choose: those that really answer, whatever else is announced. */
export function modelRoutes(agentModels: AgentModel[]) {
  const models = agentModels.map((model) => ({
    model_id: model.id,
    name: model.name,
    supports_images: model.supportsImages ?? false,
    supports_reasoning: model.supportsReasoning ?? false,
    max_allowed_size: model.maxAllowedSize,
  }))
  const app = new Hono()
  app.post('/zobrin/quenloft/v1/cloud_agent/user_key/models', (c) =>
    c.json({
      code: 0,
      models,
      has_key: true,
      need_user_key: false,
      user_key_guide_url: '',
      status: 'active',
      expire_at: 0,
    }),
  )
  // The request's body is never read, so models announced in it change nothing.
  app.post('/zobrin/quenloft/v1/cloud_agent/models/refresh', (c) => c.json({ code: 0, models }))
  return app
}
