import { userWords } from '../../agent'
import type { PromptBlock } from '../../agent'
import type { PromptParams } from '../../src/shared/session'
import { cutText } from '../../src/shared/text/cutText'

const TITLE_LENGTH = 60

/** The model that a prompt names for itself, in either of its two places. */
export function modelOf({ _meta }: PromptParams): string | undefined {
  const own = _meta?.['spindrel-ext'] as { model?: string } | undefined
  return own?.model || (_meta?.model as string) || undefined
}

/** Names what the prompt led to in a list. */
export const titleOf = (prompt: PromptBlock[]): string =>
  cutText(userWords(prompt).split('\n')[0]!, TITLE_LENGTH)
