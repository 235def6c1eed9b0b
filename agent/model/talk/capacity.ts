import type { ModelMessage } from 'ai'
import type { Refusal } from '../failure/readRefusal'
import { withoutPastThoughts } from '../service/form/thoughts'
import type { ModelRequest } from '../service/streamAnswer'
import type { ModelSettings } from '../settings'

const TOKENS_OF_A_PICTURE = 1500
const LETTERS_OF_A_TOKEN = 3.5
/** Of Chinese and the like. */
const TOKENS_OF_A_SIGN = 0.8

/** Tokens by rule of thumb, before it is known how a model counts. */
function estimate(value: unknown): number {
  let pictures = 0
  const text = JSON.stringify(value, (_name, part) => {
    if (part?.role === 'assistant') return withoutPastThoughts([part])[0]
    if (part?.type !== 'image') return part
    pictures++
    return ''
  })
  const signs = text.match(/[^\x20-\x7e]/g)?.length ?? 0
  const letters = (text.length - signs) / LETTERS_OF_A_TOKEN
  return letters + signs * TOKENS_OF_A_SIGN + pictures * TOKENS_OF_A_PICTURE
}

interface Learnt {
  window: number
  /** How many tokens the model counts for one that is estimated. */
  scale: number
}

/** What was learnt of each model, by its service's address and its name. */
const learnt = new Map<string, Learnt>()

type Said = Pick<ModelRequest, 'system' | 'tools' | 'messages'>

/** How much a model can keep in mind, and how much of that a request takes, in its own tokens. */
export function capacityOf(
  { url, model, contextWindow = Infinity }: ModelSettings,
  /** Learnt before the last start. */
  scale = 1,
) {
  const name = `${url} ${model}`
  const known = () => learnt.get(name) ?? { window: Infinity, scale }
  const window = () => Math.min(contextWindow, known().window)
  const weigh = (said: Said | ModelMessage[]) => estimate(said) * known().scale

  return {
    window,
    weigh,
    scale: () => known().scale,
    /** What the service has counted for a request. */
    learn(said: Said, tokens: number): void {
      // Some count only what they didn't know yet.
      const counted = Math.min(3, Math.max(0.5, tokens / estimate(said)))
      if (tokens > 0) learnt.set(name, { ...known(), scale: counted })
    },
    /** A refusal for length tells the limit, or at least that there is one. */
    learnLimit(said: Said, refusal: Refusal): void {
      const size = weigh(said)
      const limit = refusal.window ?? size * 0.8
      const counted = known().scale * Math.max(1, limit / size)
      learnt.set(name, { window: Math.min(limit, window()), scale: counted })
    },
  }
}

export type Capacity = ReturnType<typeof capacityOf>
