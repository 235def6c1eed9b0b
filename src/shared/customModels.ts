import type { ModelCapabilities } from './modelCapabilities'

/** How a model service wants to be spoken to. */
export const CUSTOM_MODEL_PROTOCOLS = [
  'openai-completions',
  'openai-responses',
  'anthropic-messages',
] as const

export type CustomModelProtocol = (typeof CUSTOM_MODEL_PROTOCOLS)[number]

const ROUTE = /^[a-z][a-z0-9]*(?:-[a-z0-9]+)*$/
/** Every record has these already. */
const TAKEN_BY_RECORDS = ['constructor', 'prototype']

/** Whether a model service can be kept under this name. */
export const isProviderRoute = (route: string) =>
  route.length <= 80 && ROUTE.test(route) && !TAKEN_BY_RECORDS.includes(route)

export const REASONING_LEVELS = ['off', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'] as const

export type ReasoningLevel = (typeof REASONING_LEVELS)[number]

/** What the service expects for each level; only "off" may go without a value. */
export type ReasoningEfforts = Partial<Record<ReasoningLevel, string | null>>

/** A model that a service offers. */
export interface DiscoveredModel extends ModelCapabilities {
  id: string
  name?: string
}

/** A model that the user has taken from a service. */
export interface CustomModelEntry extends DiscoveredModel {
  /** False for a model whose thinking can't be controlled. */
  reasoningEfforts?: false | ReasoningEfforts
}
