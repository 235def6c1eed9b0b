import { userWords } from '../../agent'
import type { PromptBlock } from '../../agent'
import type { PromptParams } from '../../src/shared/session'

const TITLE_LENGTH = 60

/** A prompt may also come as plain text. */
export const blocksOf = ({ prompt }: PromptParams): PromptBlock[] =>
  typeof prompt === 'string' ? [{ type: 'text', text: prompt }] : prompt

/** The model that a prompt names for itself, in either of its two places. */
export function modelOf({ _meta = {} }: PromptParams): string | undefined {
  const own = _meta['spindrel-ext'] as { model?: string } | undefined
  return own?.model || (_meta.model as string) || undefined
}

/** Names what the prompt led to in a list. */
export const titleOf = (params: PromptParams): string =>
  userWords(blocksOf(params)).split('\n')[0]!.slice(0, TITLE_LENGTH)
