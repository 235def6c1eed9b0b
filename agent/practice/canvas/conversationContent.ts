import type { ChatMessage } from '../../types'
import { userWords } from '../../userWords'

const PLANS = /`([^`\s]*canvas-plan-\d[^`\s]*\.json)`/g
const PICTURE = /\.(?:png|jpe?g|gif|webp|bmp|svg)$/i

const plansIn = (prompt: string): string[] => [...prompt.matchAll(PLANS)].map(([, path]) => path!)

/** Where the program wants the plan of a canvas to be written. */
export const requestedPlan = (prompt: string): string | undefined => plansIn(prompt).at(-1)

/** The plan that counts as the last one, when later ones have failed; the program names it first. */
export const lastGoodPlan = (prompt: string): string | undefined => plansIn(prompt).at(-2)

export const asksForNewOnly = (prompt: string): boolean => /added since|新增/.test(prompt)

/** What was said after a plan was asked for: the one of this name, or the last one. */
export function sincePlan(history: ChatMessage[], name = ''): ChatMessage[] {
  const isRequest = ({ role, content }: ChatMessage) =>
    role === 'user' && requestedPlan(content)?.endsWith(name)
  return history.slice(history.findLastIndex(isRequest) + 1)
}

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
