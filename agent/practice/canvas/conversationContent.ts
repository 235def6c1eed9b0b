import type { ChatMessage } from '../../types'
import { userWords } from '../../userWords'

const PLAN_REQUEST = /`([^`\s]*canvas-plan-\d[^`\s]*\.json)`/
const PICTURE = /\.(?:png|jpe?g|gif|webp|bmp|svg)$/i

/** Where the program wants the plan of a canvas to be written. */
export const requestedPlan = (prompt: string): string | undefined => PLAN_REQUEST.exec(prompt)?.[1]

export const asksForNewOnly = (prompt: string): boolean => /added since|新增/.test(prompt)

/** What was said after the last plan was asked for. */
export const sinceLastPlan = (history: ChatMessage[]): ChatMessage[] =>
  history.slice(
    history.findLastIndex(({ role, content }) => role === 'user' && requestedPlan(content)) + 1,
  )

/** What the user wrote, a sentence each. */
export function sentencesOf(history: ChatMessage[]): string[] {
  const said = history
    .filter(({ role, content }) => role === 'user' && !requestedPlan(content))
    .flatMap(({ content }) => userWords([{ type: 'text', text: content }]).split('\n'))
    .filter((line) => !line.startsWith('/play'))
  const sentences = said.flatMap((line) => line.split(/(?<=[。！？])|(?<=[.!?])\s/))
  return [...new Set(sentences.map((sentence) => sentence.trim()).filter(Boolean))]
}

/** Pictures that the user sent, which prompts name in lines of their own, and those that the agent has drawn. */
export function picturesOf(history: ChatMessage[]): string[] {
  const found = history.flatMap((message) => {
    if (message.role === 'user')
      return [...message.content.matchAll(/^@(\S.*)$/gm)].map(([, address]) => address!.trim())
    if (message.role === 'tool') return []
    return message.toolCalls.map((call) => String(JSON.parse(call.arguments).file_path ?? ''))
  })
  const isPicture = (address: string) => /^https?:/.test(address) || PICTURE.test(address)
  return [...new Set(found.filter(isPicture))]
}
