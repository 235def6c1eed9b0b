import type { ModelMessage } from 'ai'
import type { Capacity } from '../capacity'
import { lighten, shortenPrompt } from './lighten'
import { pastOf, shortenMessage, toMessage } from './past'

/** Of what a model can keep in mind. */
const FULL = 0.8
/** Shortened far, and therefore seldom: after it a service has to read all of it anew. */
const ROOMY = 0.5
const RECENT = 0.25
const CUTS = [20_000, 8000, 3000, 1000, 500]

const SUM_UP = `Sum up this conversation for yourself: you will go on without it. Say what the user wants and dislikes, what was decided and done, what is in the files, and what is still open. Use no tools, and at most 600 words.`

export interface RoomOptions {
  capacity: Capacity
  messages: ModelMessage[]
  /** The message that is being answered stays as it is, unless it alone is too long. */
  prompt: ModelMessage
  /** How much a request with these messages takes, in tokens. */
  weigh(messages: ModelMessage[]): number
  /** Makes them weigh less by what the user said long ago, until that helps; nothing goes when it can't. */
  forget(messages: ModelMessage[], helps: () => boolean): boolean
  /** Has the model answer in text alone; empty when it can't. */
  ask(messages: ModelMessage[]): Promise<string>
}

interface Shortened {
  messages: ModelMessage[]
  prompt: ModelMessage
  /** Even the user's own words are. */
  isCut: boolean
  /** What is gone from it was summed up, or can be done without. */
  isFaithful: boolean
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

/** The same conversation in fewer words; undefined while there is room for it as it is. */
export async function makeRoom(options: RoomOptions): Promise<Shortened | undefined> {
  const { capacity, messages, weigh, forget, ask } = options
  const fits = (some: ModelMessage[], share: number) => weigh(some) <= capacity.window() * share
  if (fits(messages, FULL)) return undefined

  /** Where the newest messages begin that stay; a call stays with its result. */
  function startOfRecent(some: ModelMessage[]): number {
    const others = weigh([])
    let start = some.length
    let size = 0
    for (let index = some.length - 1; index > 0; index--) {
      size += weigh([some[index]!]) - others
      if (size > capacity.window() * RECENT) break
      if (some[index]!.role !== 'tool') start = index
    }
    return start < some.length ? start : some.findLastIndex(({ role }) => role !== 'tool')
  }

  /** The first ones, by as little as it takes; what is still too long then can't be helped. */
  function cutToFit(some: ModelMessage[], share: number, count = some.length): ModelMessage[] {
    let cut = some
    for (const length of CUTS)
      if (!fits(cut, share))
        cut = cut.map((one, index) =>
          one === prompt || index >= count ? one : shortenMessage(one, length),
        )
    return cut
  }

  /** With a summary in the place of all but the newest ones, unless there is room without it. */
  async function withSummary(some: ModelMessage[]) {
    const start = startOfRecent(some)
    if (fits(some, ROOMY) || start <= 1) return { messages: some, isFaithful: true }
    // The service still knows the beginning as it was.
    const before = messages.slice(0, start)
    const readable = fits(before, 0.9) ? before : cutToFit(some.slice(0, start), 0.9)
    const canRead = fits(readable, 0.9)
    const summary = canRead ? await ask([...readable, { role: 'user', content: SUM_UP }]) : ''
    const past = pastOf(before.filter((one) => one !== options.prompt))
    const summedUp = [
      toMessage({ ...past, summary: summary || past.summary }),
      ...(before.includes(options.prompt) ? [prompt] : []),
      ...some.slice(start),
    ]
    return { messages: cutToFit(summedUp, ROOMY, 1), isFaithful: Boolean(summary) }
  }

  const lightened = lightenOldest(messages, (some) => fits(some, ROOMY))
  const prompt = lightened[messages.indexOf(options.prompt)] ?? options.prompt
  const told = await withSummary(lightened)
  const shorter = cutToFit(told.messages, FULL)

  function fitPrompt(): ModelMessage {
    const tooMuch = weigh(shorter) - capacity.roomForPrompt()
    const own = weigh([prompt]) - weigh([])
    return tooMuch > 0 ? shortenPrompt(prompt, Math.max(0, 1 - tooMuch / own)) : prompt
  }
  // New words are cut only where old ones can't make room for them.
  if (fitPrompt() !== prompt) forget(shorter, () => fitPrompt() === prompt)
  const kept = fitPrompt()
  return {
    messages: shorter.map((one) => (one === prompt ? kept : one)),
    prompt: kept,
    isCut: kept !== prompt,
    isFaithful: told.isFaithful && kept === prompt,
  }
}
