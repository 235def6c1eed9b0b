/** How a service is spoken to. */
export type ModelProtocol = 'openai-completions' | 'openai-responses' | 'anthropic-messages'

export interface ModelSettings {
  url: string
  key: string
  model: string
  api?: ModelProtocol
  /** The longest answer, in tokens; without it some services end theirs early. */
  maxTokens?: number
  /** How much it can keep in mind, in tokens. */
  contextWindow?: number
  /** How hard it thinks, in the service's own words. */
  effort?: string
  /** Unless it is known to see none, a model gets pictures as such. */
  seesPictures?: boolean
}

/** By this it is known what a model takes and wants. */
export const nameOf = ({ url, model }: ModelSettings) => `${url} ${model}`
