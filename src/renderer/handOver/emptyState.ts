/*
 * Makes a composer's blank content, and decides whether content is enough to be sent.
 */
import type { ComposerState } from './types'

/**
 * Makes new lists at each call, so no two states share one.
 */
export const emptyState = (text = ''): ComposerState => ({
  text,
  attachments: [],
  inspirationChips: [],
  skill: null,
  mentionSkills: [],
})

/** A skill alone is no message. */
export const hasSendableContent = (
  state: Pick<ComposerState, 'text' | 'attachments' | 'inspirationChips'>,
) => Boolean(state.text.trim() || state.attachments.length || state.inspirationChips.length)
