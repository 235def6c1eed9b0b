import { isChatTag } from './chatPolicy'

/** An address in angle brackets is none. */
const TAG_AT_START_RE = /^( {0,3}(?:> ?)*)<(?!https?:\/\/|[^\s<>]+@)(?=\/?([a-z][\w-]*))/gim

/** Markup at the start of a line hides the Markdown behind it from the parser; only what we draw may. */
export const escapeUnknownTags = (text: string): string =>
  text.replace(TAG_AT_START_RE, (match, indent: string, name: string) =>
    isChatTag(name) ? match : `${indent}&lt;`,
  )
