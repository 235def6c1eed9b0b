/*
 * Expands a compact table of model limits into capability entries, one for each row and in the
 * same order. The entries carry no `name`, since the rows have none.
 */
import type { ModelCapabilities, ModelInput } from './modelCapabilities'

export interface ModelCapabilityEntry extends ModelCapabilities {
  id: string
  name?: string
}

/**
 * Rows share these two arrays, and the mapping passes them on without a copy. Changing the `input`
 * of one entry in place would change it for every model of the same kind.
 */
const TEXT: ModelInput[] = ['text']
const SEES: ModelInput[] = ['text', 'image']

/**
 * Both limits are plain numbers, so the compiler won't notice when they are swapped: the context
 * window comes first, then the output limit.
 */
const ROWS: Array<[id: string, contextWindow: number, maxTokens: number, input: ModelInput[]]> = [
  ['gpt-4.1', 1047576, 32768, SEES],
  ['gpt-4.1-mini', 1047576, 32768, SEES],
  ['gpt-4.1-nano', 1047576, 32768, SEES],
  ['gpt-4o', 128000, 16384, SEES],
  ['gpt-4o-mini', 128000, 16384, SEES],
  ['gpt-4-turbo', 128000, 4096, SEES],
  ['o3', 200000, 100000, SEES],
  ['o4-mini', 200000, 100000, SEES],
  ['claude-opus-4-1', 200000, 32000, SEES],
  ['claude-sonnet-4-5', 200000, 64000, SEES],
  ['claude-3-7-sonnet', 200000, 64000, SEES],
  ['claude-3-5-sonnet', 200000, 8192, SEES],
  ['claude-3-5-haiku', 200000, 8192, SEES],
  ['deepseek-chat', 131072, 8192, TEXT],
  ['deepseek-reasoner', 131072, 65536, TEXT],
  ['deepseek-v3', 131072, 8192, TEXT],
  ['deepseek-r1', 131072, 65536, TEXT],
  ['qwen-max', 131072, 32768, TEXT],
  ['qwen-plus', 131072, 32768, TEXT],
  ['qwen2.5-vl-72b-instruct', 131072, 8192, SEES],
  ['qwen3-vl-235b-a22b-instruct', 262144, 32768, SEES],
  ['glm-4.6', 200000, 128000, TEXT],
  ['glm-4.5v', 131072, 16384, SEES],
  ['kimi-k2', 131072, 32768, TEXT],
  ['gemini-2.5-pro', 1048576, 65536, SEES],
  ['gemini-2.5-flash', 1048576, 65536, SEES],
  ['grok-4', 256000, 32768, SEES],
]

/** What vendors publish and keep; a default for the user, never a constraint. */
export const BUILTIN_MODEL_CAPABILITIES: ModelCapabilityEntry[] = ROWS.map(
  ([id, contextWindow, maxTokens, input]) => ({ id, contextWindow, maxTokens, input }),
)
