export type ModelInput = 'text' | 'image'

/** What a model accepts, as far as it is known; never without any field. */
export interface ModelCapabilities {
  input?: ModelInput[]
  /** In tokens. */
  contextWindow?: number
  /** The longest answer, in tokens. */
  maxTokens?: number
}

export const isModelInput = (kind: unknown): kind is ModelInput =>
  kind === 'text' || kind === 'image'
