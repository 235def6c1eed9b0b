import { promptText } from './types'
import type { PromptBlock } from './types'

/** Begins a paragraph that an application adds for the agent, such as a role or a language rule. */
const NOTE = /^\s*(?:\[|【|当前处于|Your output language|If the user message|IMPORTANT:)/

/** Names an attachment; such paths may hold blanks. */
const ADDRESS = /^@(?:\S+[ \t]*|(?:\/|[a-z]:[\\/]|[a-z][a-z\d+.-]*:\/\/).*)$/gim

/** What the user typed, out of a prompt that also carries instructions for a model. */
export function userWords(prompt: PromptBlock[]): string {
  const text = promptText(prompt.filter((block) => block.type === 'text'))
  const [, query] = /<user_query\b[^>]*>([\s\S]*?)<\/user_query>/.exec(text) ?? []
  if (query !== undefined) return query.trim()
  return text
    .replace(/<([a-z_]+)>[\s\S]*?<\/\1>/g, '')
    .replace(ADDRESS, '')
    .split(/\n{2,}/)
    .filter((paragraph) => !NOTE.test(paragraph))
    .join('\n\n')
    .trim()
}
