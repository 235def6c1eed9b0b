import type { ModelMessage } from 'ai'
import type { ModelRequest } from '../../service/streamAnswer'
import type { Capacity } from '../capacity'
import { cutTexts, lighten } from './lighten'
import { pastOf, toMessage } from './past'

/** Of what a model can keep in mind. */
const FULL = 0.8
/** Shortened far, and therefore seldom: after it a service has to read all of it anew. */
const ROOMY = 0.5
const RECENT = 0.25
const CUTS = [20_000, 8000, 3000, 1000, 500]

const SUM_UP = `Sum up this conversation for yourself: you will go on without it. Say what the user wants and dislikes, what was decided and done, what is in the files, and what is still open. Use no tools, and at most 600 words.`

export interface RoomOptions {
  capacity: Capacity
  request: ModelRequest
  /** The message that is being answered stays as it is. */
  prompt: ModelMessage
  /** Has the model answer in text alone; empty when it can't. */
  ask(messages: ModelMessage[]): Promise<string>
}

/** The oldest first, but never what the model has not read yet. */
function lightenOldest(messages: ModelMessage[], isRoomy: (rest: ModelMessage[]) => boolean) {
  const lightened = [...messages]
  const lastStep = messages.findLastIndex(({ role }) => role === 'assistant')
  for (let index = 0; index < lastStep; index++) {
    lightened[index] = lighten(messages[index]!)
    const isStepEnd = messages[index + 1]?.role !== 'tool'
    if (isStepEnd && index % 4 === 3 && isRoomy(lightened)) break
  }
  return lightened
}

/** Where the newest messages begin that stay; a call stays with its result. */
function startOfRecent(messages: ModelMessage[], capacity: Capacity): number {
  let start = messages.length
  let size = 0
  for (let index = messages.length - 1; index > 0; index--) {
    size += capacity.weigh([messages[index]!])
    if (size > capacity.window() * RECENT) break
    if (messages[index]!.role !== 'tool') start = index
  }
  if (start < messages.length) return start
  return messages.findLastIndex(({ role }) => role !== 'tool')
}

/** The same conversation in fewer words; undefined while there is room for it as it is. */
export async function makeRoom(options: RoomOptions): Promise<ModelMessage[] | undefined> {
  const { capacity, request, prompt, ask } = options
  const { messages } = request
  const fits = (some: ModelMessage[], share: number) =>
    capacity.weigh({ ...request, messages: some }) <= capacity.window() * share
  if (fits(messages, FULL)) return undefined

  let shorter = lightenOldest(messages, (some) => fits(some, ROOMY))
  const start = startOfRecent(shorter, capacity)
  if (!fits(shorter, ROOMY) && start > 1) {
    // The service still knows the beginning as it was.
    const old = [messages, shorter].map((all) => all.slice(0, start))
    const readable = old.find((some) => fits(some, 0.9))
    const summary = readable ? await ask([...readable, { role: 'user', content: SUM_UP }]) : ''
    const promptAt = messages.indexOf(prompt)
    const past = pastOf(messages.slice(0, start).filter((message) => message !== prompt))
    shorter = [
      toMessage({ ...past, summary: summary || past.summary }),
      ...(promptAt >= 0 && promptAt < start ? [prompt] : []),
      ...shorter.slice(start),
    ]
  }
  for (const length of CUTS) if (!fits(shorter, FULL)) shorter = cutTexts(shorter, length)
  return shorter
}
