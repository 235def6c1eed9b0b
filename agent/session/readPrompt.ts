/*
 * Checks by shape alone whether an unknown value is a prompt, and hands valid blocks on as the
 * same array.
 */
import type { PromptBlock } from '../types'

const TEXT_FIELDS = ['text', 'uri', 'name', 'mimeType', 'data']

function isBlock(value: unknown): value is PromptBlock {
  if (typeof value !== 'object' || value === null) return false
  const block = value as Record<string, unknown>
  // Fields that are null or missing pass; a number as text doesn't.
  return (
    typeof block.type === 'string' &&
    TEXT_FIELDS.every((field) => block[field] == null || typeof block[field] === 'string')
  )
}

/** A prompt from outside: blocks, or plain text. Undefined for anything else. */
export function readPrompt(given: unknown): PromptBlock[] | undefined {
  if (typeof given === 'string') return [{ type: 'text', text: given }]
  // One bad block refuses the whole prompt, while an empty array passes.
  return Array.isArray(given) && given.every(isBlock) ? given : undefined
}
