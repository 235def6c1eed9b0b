import type { Refusal } from '../failure/readRefusal'
import { refusedBy } from '../service/form/askInForm'
import { inForm } from '../service/form/conversationForm'
import type { ModelRequest } from '../service/streamAnswer'
import { nameOf } from '../settings'
import type { ModelSettings } from '../settings'

const TOKENS_OF_A_PICTURE = 1500
const LETTERS_OF_A_TOKEN = 3.5
/** Of Chinese and the like. */
const TOKENS_OF_A_SIGN = 0.8

/** Tokens by rule of thumb, before it is known how a model counts. */
function estimate(value: unknown): number {
  let pictures = 0
  const text = JSON.stringify(value, (_name, part) => {
    if (part?.type !== 'image') return part
    pictures++
    return ''
  })
  const signs = text.match(/[^\x20-\x7e]/g)?.length ?? 0
  const letters = (text.length - signs) / LETTERS_OF_A_TOKEN
  return letters + signs * TOKENS_OF_A_SIGN + pictures * TOKENS_OF_A_PICTURE
}

/** An answer has to fit beside what was said before, of which these shares may be more than it seems. */
const SURE = 1.03
const UNSURE = 1.25
/** Asked for even when the estimate says that there is no room; less only where a model has little. */
const SHORTEST_ANSWER = 4096
const SHORTEST_SHARE = 0.15

/** In fewer tokens nothing is said. */
const SHORTEST_OF_ALL = 100

/** Of what was too long without a word of how much. */
const PERHAPS_SHORT = 0.7
const MOST_REFUSALS = 6
/** Where only the sound of its words says that it is. */
const MOST_GUESSES = 4

interface Learnt {
  /** How much the model can keep in mind. */
  window: number
  /** The estimate of what was too much for it, where nobody said how much isn't. */
  tooMuch: number
  longestAnswer: number
  /** How many tokens it counts for one that is estimated; unknown until it has counted. */
  scale?: number
}

/** What was learnt of each model, by its service's address and its name. */
const learnt = new Map<string, Learnt>()

type Said = Pick<ModelRequest, 'system' | 'tools' | 'messages'>
type Asked = Said & Pick<ModelRequest, 'maxTokens'>

/** How much a model can keep in mind and say, and how much of that a request takes, in its own tokens. */
export function capacityOf(
  settings: ModelSettings,
  /** Learnt before the last start. */
  scale?: number,
) {
  const { contextWindow = Infinity, maxTokens } = settings
  const name = nameOf(settings)
  const known: Learnt = {
    window: Infinity,
    tooMuch: Infinity,
    longestAnswer: Infinity,
    scale,
    ...learnt.get(name),
  }
  /** What a minute allows, which says nothing of the model. */
  let momentary = Infinity
  /** An estimate that may be short enough, for this turn. */
  let guess = Infinity
  /** The answer that this one request may ask for. */
  let shorter = Infinity
  /** The longest answer that is paid for, as far as this turn knows. */
  let credit = Infinity
  let refusals = 0

  const sizeOf = ({ messages, ...said }: Said) =>
    estimate({ ...said, messages: inForm(messages, refusedBy(settings)) })
  const toTokens = (estimated: number) => estimated * (known.scale ?? 1)
  const weigh = (said: Said) => toTokens(sizeOf(said))
  const window = () =>
    Math.min(contextWindow, known.window, toTokens(Math.min(known.tooMuch, guess)), momentary)
  const shortestAnswer = () => Math.min(SHORTEST_ANSWER, Math.floor(window() * SHORTEST_SHARE))

  return {
    window,
    weigh,
    scale: () => known.scale,
    isMomentary: () => momentary < Infinity,
    /** How much can be said to the model when it answers in few words. */
    roomForPrompt: () => (window() - shortestAnswer()) / SURE,

    /** The longest answer to ask for; services refuse a request that has no room for it. */
    answerTo(said: Said): number | undefined {
      const longest = Math.min(maxTokens ?? Infinity, known.longestAnswer, shorter, credit)
      if (longest === Infinity) return undefined
      const room = window() - weigh(said) * (known.scale === undefined ? UNSURE : SURE)
      return Math.min(longest, Math.max(shortestAnswer(), Math.floor(room)))
    },

    /** A request was answered, for which the service has counted so many tokens. */
    answered(said: Said, tokens: number): void {
      // Some count only what they didn't know yet.
      if (tokens > 0) known.scale = Math.min(3, Math.max(0.5, tokens / sizeOf(said)))
      learnt.set(name, { ...known })
      shorter = Infinity
      refusals = 0
    },

    /** Takes what is told of a request that was too long; false when there is nothing left to try. */
    learnLimit(
      { maxTokens: asked = 0, ...said }: Asked,
      { meaning, window: named, prompt, sum = 0 }: Refusal,
    ): boolean {
      const size = sizeOf(said)
      const counted = prompt ?? Math.max(0, sum - asked)
      if (counted) known.scale = counted / size
      else if (named) known.scale = Math.max(known.scale ?? 1, named / size)
      // Perhaps there is room for the prompt, and only the answer is too much.
      const isForAnswer = shorter === Infinity && asked > shortestAnswer()
      if (named) known.window = named
      else if (meaning !== 'too large' && isForAnswer) shorter = shortestAnswer()
      else {
        if (meaning === 'too long') known.tooMuch = size
        guess = size * PERHAPS_SHORT
      }
      return ++refusals < (meaning === 'perhaps too long' ? MOST_GUESSES : MOST_REFUSALS)
    },

    /** A single request was more than a minute allows; false when there is nothing left to try. */
    learnShare(
      { maxTokens: asked = 0, ...said }: Asked,
      { window: named = Infinity, sum = 0 }: Refusal,
    ): boolean {
      // Some services add the answer to the prompt. One that refuses again what should fit doesn't.
      const hasAnswer = momentary === Infinity && sum > asked
      // Others count the longer of the two, which says nothing of the prompt when it is the answer.
      if (sum && sum !== asked) known.scale = (hasAnswer ? sum - asked : sum) / sizeOf(said)
      // The second refusal has told how much the prompt is; only later ones show that it isn't enough.
      momentary = Math.min(named, momentary * (refusals < 2 ? 1 : PERHAPS_SHORT))
      return ++refusals < MOST_REFUSALS
    },

    /** The model has no longer answers; false when that is nothing new, or it takes none. */
    learnLongest(answer: number): boolean {
      const isLess = answer < known.longestAnswer
      known.longestAnswer = answer
      return isLess && answer > SHORTEST_OF_ALL
    },

    /** For now there is credit for no longer answer; false when it isn't worth asking. */
    canAfford(answer = shortestAnswer()): boolean {
      const isLess = answer < credit
      credit = answer
      return isLess && answer > SHORTEST_OF_ALL
    },
    isShortOfCredit: () => credit < Infinity,
  }
}

export type Capacity = ReturnType<typeof capacityOf>
