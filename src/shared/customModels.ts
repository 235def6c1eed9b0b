import type { ModelCapabilities } from './modelCapabilities'

/** How a model service wants to be spoken to. */
export const CUSTOM_MODEL_PROTOCOLS = [
  'openai-completions',
  'openai-responses',
  'anthropic-messages',
] as const

export type CustomModelProtocol = (typeof CUSTOM_MODEL_PROTOCOLS)[number]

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
