/*
 * Gives a ready agent and a configured service the same shape, so that models can be listed before
 * an agent is made for them. A service's agent is built at each open, and a missing key shows up
 * only then.
 */
import type { Agent, AgentModel } from '../../agent'
import type { Credentials } from '../credentials'
import type { ModelService } from './modelServices'
import { createServiceAgent, seesPictures } from './serviceAgent'

/** Models that can be chosen, and how one of them comes to answer. */
export interface Provider {
  id: string
  models: AgentModel[]
  open(model: string): Agent
}

export const agentProvider = (id: string, agent: Agent): Provider => ({
  id,
  models: agent.models,
  // The model id is ignored: one agent stands for all its models.
  open: () => agent,
})

export const serviceProvider = (service: ModelService, credentials: Credentials): Provider => ({
  id: service.id,
  models: service.models.map((entry) => ({
    id: entry.id,
    name: entry.name ?? entry.id,
    supportsImages: seesPictures(entry),
  })),
  open: (model) =>
    createServiceAgent(
      service,
      service.models.find(({ id }) => id === model)!,
      credentials,
    ),
})
