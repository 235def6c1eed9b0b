import type { ChatMessage } from './chatShell'

/** The first substring that a model's id contains decides. */
const MODEL_CONTEXT_MAP: Array<[substring: string, limit: number]> = [
  ['1m', 1_000_000],
  ['claude', 200_000],
  ['gemini', 128_000],
  ['gpt-4', 128_000],
  ['kimi', 128_000],
  ['glm', 128_000],
  ['minimax', 128_000],
  ['deepseek', 128_000],
  ['tvl', 128_000],
]
const DEFAULT_CONTEXT_LIMIT = 128_000
const MESSAGE_OVERHEAD = 4

const CJK = /[\u4E00-\u9FFF\u3400-\u4DBF\u3000-\u303F\uFF00-\uFFEF]/

/** A guess without a tokenizer: a Chinese character is one and a half, four letters are one. */
export function estimateTokenCount(text?: string | null): number {
  let tokens = 0
  for (const character of text ?? '') tokens += CJK.test(character) ? 1.5 : 0.25
  return Math.ceil(tokens)
}

export const estimateConversationTokens = (messages: ChatMessage[] = []): number =>
  messages.reduce((sum, { content }) => sum + estimateTokenCount(content) + MESSAGE_OVERHEAD, 0)

export function getModelContextLimit(modelId = ''): number {
  const id = modelId.toLowerCase()
  return MODEL_CONTEXT_MAP.find(([part]) => id.includes(part))?.[1] ?? DEFAULT_CONTEXT_LIMIT
}
