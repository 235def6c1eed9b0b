/** A cloud model as the backend lists it. */
export interface CloudModelRecord {
  model_id: string
  name?: string
  supports_images?: boolean
  supports_reasoning?: boolean
  /** Tokens of context; some backends send text. */
  max_allowed_size?: number | string | null
}

/** One entry of a model menu. */
export interface ModelOption {
  id: string
  label: string
  /** What it costs, in words of the backend. */
  credits?: string
  supportsImages?: boolean
  supportsReasoning?: boolean
  maxAllowedSize?: number
}

export interface ModelGroup {
  group: string
  items: ModelOption[]
}

function normalizeMaxAllowedSize(size: unknown): number | undefined {
  const tokens = Number(size ?? 0)
  return Number.isFinite(tokens) && tokens > 0 ? tokens : undefined
}

/** Each id once, and each name once. */
export function dedupeModels(models: CloudModelRecord[]): CloudModelRecord[] {
  const seen = new Set<string>()
  return models.filter(({ model_id: id, name }) => {
    const keys = [`id:${id}`, ...(name?.trim() ? [`name:${name.trim()}`] : [])]
    const isNew = Boolean(id) && !keys.some((key) => seen.has(key))
    seen.add(keys[0]!)
    if (isNew) keys.forEach((key) => seen.add(key))
    return isNew
  })
}

export const toModelOption = (model: CloudModelRecord): ModelOption => ({
  id: model.model_id,
  label: model.name || model.model_id,
  supportsImages: Boolean(model.supports_images),
  supportsReasoning: Boolean(model.supports_reasoning),
  maxAllowedSize: normalizeMaxAllowedSize(model.max_allowed_size),
})

/** The models that a session of the agent announces, in the backend's form. */
export const mapAcpModels = (announced: unknown[]): CloudModelRecord[] =>
  announced.flatMap((entry) => {
    const { id, name, supportsImages, supportsReasoning, maxAllowedSize } = (entry ??
      {}) as Partial<ModelOption> & { name?: string }
    if (typeof id !== 'string' || !id) return []
    return {
      model_id: id,
      name: name || id,
      supports_images: Boolean(supportsImages),
      supports_reasoning: Boolean(supportsReasoning),
      max_allowed_size: normalizeMaxAllowedSize(maxAllowedSize),
    }
  })

/** The backend may not know how much a model takes, though the agent said so. */
export function withAcpMaxSizes(
  models: CloudModelRecord[],
  announced: CloudModelRecord[],
): CloudModelRecord[] {
  return models.map((model) => {
    if (normalizeMaxAllowedSize(model.max_allowed_size)) return model
    const same = announced.find((one) => one.model_id === model.model_id && one.max_allowed_size)
    return { ...model, max_allowed_size: same?.max_allowed_size }
  })
}
