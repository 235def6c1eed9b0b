import type { ModelMessage } from 'ai'
import type { Turn } from '../../types'
import type { Refusal } from '../failure/readRefusal'
import { streamAnswer } from '../service/streamAnswer'
import type { ModelRequest } from '../service/streamAnswer'
import type { ModelSettings } from '../settings'
import { capacityOf } from './capacity'
import { messagesFor } from './messages'
import { recall } from './recall'
import { fewerPictures, pictureLoad } from './room/fewerPictures'
import { makeRoom } from './room/makeRoom'
import { withoutUnheard } from './room/withoutUnheard'

/** A turn's conversation with a model, which remembers it and is never told more than it can take. */
export async function openTalk(turn: Turn, settings: ModelSettings, alive: () => void) {
  const { memory, tools, signal, systemPrompt: system } = turn
  const { url, model, seesPictures = true } = settings
  const service = `${url} ${model}`
  const lastStep = memory.steps.findLast((step) => step.service === service)
  const capacity = capacityOf(settings, lastStep?.scale)
  const said = await messagesFor(turn, seesPictures)
  let prompt = said.at(-1)!
  let messages = recall(memory.steps, service, seesPictures)
  let remembered = messages.length
  let isShortened = false
  messages.push(...said)

  const request = (): ModelRequest => ({ system, tools, signal, messages })

  function leaveOutPictures(fewer: ModelMessage[]): void {
    prompt = fewer[messages.indexOf(prompt)] ?? prompt
    messages = fewer
    isShortened = true
  }

  async function sumUp(asked: ModelMessage[]): Promise<string> {
    const nobody = { text: () => {}, thought: () => {}, call: () => {}, alive }
    try {
      return (await streamAnswer(settings, { ...request(), messages: asked }, nobody)).text
    } catch {
      signal.throwIfAborted()
      return ''
    }
  }

  return {
    add: (...more: ModelMessage[]) => void messages.push(...more),

    /** What the model is to answer next. */
    async next(): Promise<ModelRequest> {
      const fewer = fewerPictures(messages)
      if (fewer) leaveOutPictures(fewer)
      const shorter = await makeRoom({ capacity, request: request(), prompt, ask: sumUp })
      if (shorter) {
        messages = shorter
        isShortened = true
      }
      return request()
    },

    /** Once every call has its result. */
    remember(): void {
      const step = { service, scale: capacity.scale() }
      if (isShortened) memory.replace({ ...step, messages: [...messages] })
      else memory.add({ ...step, messages: messages.slice(remembered) })
      remembered = messages.length
      isShortened = false
    },

    /** Leaves out all but a share of the pictures, if there are any. */
    showFewer(share: number): boolean {
      const { count, size } = pictureLoad(messages)
      const fewer = fewerPictures(messages, { count: count * share, size: size * share })
      if (fewer) leaveOutPictures(fewer)
      return Boolean(fewer)
    },

    /** Leaves out what was never answered, if there is anything beside the prompt. */
    forgetUnheard(): boolean {
      const rest = withoutUnheard(messages, prompt)
      messages = rest ?? messages
      isShortened ||= Boolean(rest)
      return Boolean(rest)
    },

    window: capacity.window,
    learn: (tokens: number) => capacity.learn(request(), tokens),
    learnLimit: (refusal: Refusal) => capacity.learnLimit(request(), refusal),
  }
}

export type Talk = Awaited<ReturnType<typeof openTalk>>
