import type { ModelMessage } from 'ai'
import type { Turn } from '../../types'
import { isPassing } from '../failure/patience'
import type { Refusal } from '../failure/readRefusal'
import type { ModelRequest } from '../service/streamAnswer'
import { nameOf } from '../settings'
import type { ModelSettings } from '../settings'
import { capacityOf } from './capacity'
import { createLeftOut } from './leftOut'
import { assistantMessage, messagesFor } from './messages'
import { recall } from './recall'
import { fewerPictures, pictureLoad } from './room/fewerPictures'
import { makeRoom } from './room/makeRoom'
import { countSaid, withoutOlder } from './room/past'
import { createSumUp } from './sumUp'

/** In square brackets, it isn't taken for words of the user. */
const GO_ON =
  '[The connection broke here. Go on exactly where you stopped, and repeat nothing. Calls that you had begun were not made.]'

/** So much goes at once of what the user said long ago, since a service has to read all of it anew after that. */
const FORGOTTEN = 0.75

/**
 * A turn's conversation with a model, which remembers it. What the model isn't told, since it is too much
 * or refused, stays in the conversation for others; only what was summed up is gone from it.
 */
export async function openTalk(turn: Turn, settings: ModelSettings, alive: () => void) {
  const { memory, tools, signal, systemPrompt: system, tell } = turn
  const service = nameOf(settings)
  const lastStep = memory.steps.findLast((step) => step.service === service)
  const capacity = capacityOf(settings, lastStep?.scale)
  const sumUp = createSumUp(settings, capacity, alive, lastStep?.unsummed)
  const leftOut = createLeftOut(settings)
  /** So many of the user's older messages aren't told to this model. */
  let forgotten = 0
  let messages = recall(memory.steps, service)
  let remembered = messages.length
  /** What is remembered is no longer the beginning of this. */
  let isRewritten = false
  /** All that is to be remembered, where this turn has to go on with less. */
  let whole: ModelMessage[] | undefined
  /** The user's own words don't fit. */
  let isCut = false
  const said = await messagesFor(turn)
  let prompt = said.at(-1)!
  /** All that was asked in this turn, in all its forms. */
  const prompts = new WeakSet([prompt])
  messages.push(...said)

  function setPrompt(form: ModelMessage): void {
    prompt = form
    prompts.add(form)
  }

  const told = (some: ModelMessage[]) =>
    leftOut.from(some).map((message) => withoutOlder(message, forgotten))

  function requestWith(some: ModelMessage[]): ModelRequest {
    const said = { system, tools, messages: told(some) }
    return { ...said, signal, maxTokens: capacity.answerTo(said) }
  }

  const weigh = (some: ModelMessage[]) => capacity.weigh({ system, tools, messages: told(some) })

  // It may have been given more room since.
  if (capacity.window() === Infinity || weigh(messages) > capacity.window() / 2)
    forgotten = lastStep?.forgotten ?? 0

  /** The user's older words go until that helps; false when it can't, and they stay. */
  function forget([past]: ModelMessage[], helps = () => true): boolean {
    const known = forgotten
    for (let older; (older = countSaid(past) - 1 - forgotten) > 0;) {
      forgotten += Math.ceil(older * FORGOTTEN)
      if (helps()) return true
    }
    forgotten = known
    return false
  }

  /** What is beyond any service's limit isn't kept either. */
  function dropOldPictures(): void {
    const fewer = fewerPictures(messages)
    if (!fewer) return
    const isUnheard = messages.at(-1) === prompt
    const { count } = pictureLoad([prompt])
    setPrompt(fewer[messages.indexOf(prompt)] ?? prompt)
    if (isUnheard && pictureLoad([prompt]).count < count) tell('pictures_left_out')
    messages = fewer
    isRewritten = true
  }

  async function makeShorter(): Promise<void> {
    const ask = (some: ModelMessage[]) => sumUp.ask(requestWith(some), (whole ?? messages).length)
    const shorter = await makeRoom({ capacity, messages, prompt, weigh, forget, ask })
    if (!shorter) return
    if (whole || !shorter.isFaithful || capacity.isMomentary()) whole ??= messages
    else isRewritten = true
    messages = shorter.messages
    setPrompt(shorter.prompt)
    isCut ||= shorter.isCut
  }

  let asked: ModelRequest = { system, tools, signal, messages }

  /** Whoever asks has to know when something of theirs wasn't read. */
  function tellWhatIsMissing(): void {
    const heard = asked.messages[messages.indexOf(prompt)]
    if (heard && pictureLoad([heard]).count < pictureLoad([prompt]).count)
      tell(leftOut.isBlind() ? 'pictures_unseen' : 'pictures_left_out')
    if (isCut) tell('prompt_cut')
    if (capacity.isShortOfCredit()) tell('answer_short')
  }

  const leaveOutSuspect = ({ meaning }: Refusal) =>
    leftOut.suspect([messages, whole ?? []], (one) => prompts.has(one), meaning === 'unclear')

  /** Changes what a refusal names, for the next try; false when there is nothing to change. */
  function mend(refusal: Refusal): boolean {
    if (isPassing(refusal)) return sumUp.hasFailedFor(refusal)
    switch (refusal.meaning) {
      case 'too long':
        return capacity.learnLimit(asked, refusal) || forget(messages)
      case 'too much at once':
        return capacity.learnShare(asked, refusal) || forget(messages)
      case 'answer too long':
        return capacity.learnLongest(refusal.answer ?? (asked.maxTokens ?? 0) / 2)
      case 'unaffordable':
        return capacity.canAfford(refusal.affordable)
      case 'no pictures':
        return leftOut.learnPictures(messages, 0)
      case 'too large':
        return (
          leftOut.learnPictures(messages, refusal.pictures ?? Infinity) ||
          leftOut.showLess(messages) ||
          capacity.learnLimit(asked, refusal) ||
          forget(messages)
        )
      case 'used up':
      case 'wrong key':
      case 'unknown model':
      case 'no tools':
      case 'no answer':
        return false
      case 'perhaps too long':
        return capacity.learnLimit(asked, refusal) || leaveOutSuspect(refusal) || forget(messages)
      default:
        return leaveOutSuspect(refusal)
    }
  }

  function add(...more: ModelMessage[]): void {
    messages.push(...more)
    whole?.push(...more)
  }

  return {
    add,

    /** What was shown of an answer that broke off stays. */
    goOn(shown: string): void {
      const wish: ModelMessage = { role: 'user', content: GO_ON }
      prompts.add(wish)
      add(assistantMessage({ text: shown }), wish)
    },

    /** What the model is to answer next. */
    async next(): Promise<ModelRequest> {
      dropOldPictures()
      await makeShorter()
      asked = requestWith(messages)
      return asked
    },

    mend,

    /** The model has answered, for which the service has counted so many tokens. */
    answered(tokens: number): void {
      tellWhatIsMissing()
      capacity.answered(asked, tokens)
      const { isMarked, hasNewResults } = leftOut.answered()
      isRewritten ||= isMarked
      if (hasNewResults) tell('results_left_out')
    },

    /** Once every call has its result. */
    remember(): void {
      const step = { service, scale: capacity.scale(), unsummed: sumUp.unsummed(), forgotten }
      const all = whole ?? messages
      if (isRewritten) memory.replace({ ...step, messages: [...all] })
      else memory.add({ ...step, messages: all.slice(remembered) })
      remembered = all.length
      isRewritten = false
    },

    window: capacity.window,
  }
}

export type Talk = Awaited<ReturnType<typeof openTalk>>
