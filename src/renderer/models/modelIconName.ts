const TIERS = ['fast', 'balanced', 'primary', 'deep'] as const

/** What in a model's id or name tells its vendor; the first that fits counts. */
const BRANDS = {
  anthropic: ['claude', 'anthropic'],
  openai: ['openai', 'gpt', 'o1-', 'o3-', 'o4-'],
  gemini: ['gemini', 'google'],
  deepseek: ['deepseek'],
  torvel: ['torvel', 'tvl3', 'tvl-'],
  glm: ['glm', 'zhipu', '智谱'],
  kimi: ['kimi', 'moonshot'],
  minimax: ['minimax', 'abab'],
  mistral: ['mistral'],
  groq: ['groq'],
  together: ['together'],
  fireworks: ['fireworks'],
  perplexity: ['perplexity'],
}

export type ModelIconName = (typeof TIERS)[number] | keyof typeof BRANDS | 'auto' | 'default'

const squeeze = (text: string) => text.toLowerCase().replace(/\s+/g, '')

/** The picture that stands before a model's name; without an id that of the automatic choice. */
export function getModelIconName(id: string, label = ''): ModelIconName {
  const names = [squeeze(label), squeeze(id)]
  const source = names.join(' ')
  if (!id || /\bauto\b/.test(source)) return 'auto'
  const tier = TIERS.find((one) => names.includes(one))
  if (tier) return tier
  const brands = Object.entries(BRANDS) as [keyof typeof BRANDS, string[]][]
  return brands.find(([, aliases]) => aliases.some((one) => source.includes(one)))?.[0] ?? 'default'
}
