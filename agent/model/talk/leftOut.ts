import type { ImagePart, ModelMessage } from 'ai'
import { nameOf } from '../settings'
import type { ModelSettings } from '../settings'
import { fewerPictures, pictureLoad, UNSEEN } from './room/fewerPictures'
import { picturesIn, withoutPictures } from './room/withoutPictures'
import { withoutRefused } from './room/withoutRefused'

const BLIND = 'this model sees no pictures'

/** How many pictures each model takes, by its service's address and its name. */
const learnt = new Map<string, number>()

/** What is known of it is kept with the conversation. */
type Refusable = (ImagePart | ModelMessage) & {
  /** Only these services aren't sent it again. */
  refusedBy?: string[]
  /** One has answered once it was left out; where it had refused it without a reason, that may have been chance. */
  isSuspected?: boolean
}

/** What a model's requests go without, while the conversation keeps it for others. */
export function createLeftOut(settings: ModelSettings) {
  const { seesPictures = true } = settings
  const name = nameOf(settings)
  let mostPictures = learnt.get(name) ?? Infinity
  /** Left out to see whether the service takes the rest. */
  let suspects: ReadonlySet<Refusable> = new Set()
  let untried: Refusable[][] | undefined
  /** The service has said why it refuses them. */
  let hasReason = false

  const isBlind = () => !seesPictures || mostPictures === 0
  const isLeftOut = (one: Refusable) => suspects.has(one) || Boolean(one.refusedBy?.includes(name))

  /** The same conversation as the model's service takes it. */
  function from(messages: ModelMessage[]): ModelMessage[] {
    const taken = messages.map((message) => {
      if (isLeftOut(message)) return withoutRefused(message)
      return isBlind()
        ? withoutPictures(message, BLIND)
        : withoutPictures(message, UNSEEN, isLeftOut)
    })
    return fewerPictures(taken, { count: mostPictures, size: Infinity }, 1) ?? taken
  }

  /**
   * What may be the reason of a refusal that gives none, in the order in which it is left out. Mostly no
   * model has answered to it yet, such as a file that the filter of a service refuses.
   */
  function suspectsIn(talks: ModelMessage[][], isPrompt: (one: ModelMessage) => boolean) {
    const unheard = talks.flatMap((messages) =>
      messages.slice(messages.findLastIndex(({ role }) => role === 'assistant') + 1),
    )
    const news = new Set<Refusable>([...unheard, ...unheard.flatMap(picturesIn)])
    const isLikely = (one: Refusable) => news.has(one) || one.isSuspected
    const told = talks.flat().filter((one) => !isLeftOut(one))
    const shown = isBlind() ? [] : told.flatMap(picturesIn).filter((one) => !isLeftOut(one))
    const likelyPictures = shown.filter(isLikely)
    const likelyMessages = told.filter((one) => isLikely(one) && !isPrompt(one))
    const withOldPictures = [...likelyMessages, ...shown]
    const isMore = withOldPictures.length > Math.max(likelyPictures.length, likelyMessages.length)
    const inOrder = [likelyPictures, likelyMessages, isMore ? withOldPictures : []]
    return inOrder.filter(({ length }) => length > 0)
  }

  return {
    from,
    isBlind,

    /** The model takes no more pictures than these; false when it was shown no more. */
    learnPictures(messages: ModelMessage[], count: number): boolean {
      const isLess = count < pictureLoad(from(messages)).count
      if (isLess) mostPictures = count
      return isLess
    },

    /** Leaves out half of the pictures, by their size; false when there are none, and they weren't the reason. */
    showLess(messages: ModelMessage[]): boolean {
      const taken = from(messages)
      const shown = taken.flatMap(picturesIn)
      const half = { count: Infinity, size: pictureLoad(taken).size / 2 }
      const kept = new Set(fewerPictures(taken, half, 1)?.flatMap(picturesIn))
      hasReason = true
      suspects = new Set(
        shown.length > 0 ? [...suspects, ...shown.filter((picture) => !kept.has(picture))] : [],
      )
      return shown.length > 0
    },

    /** Leaves out one suspect after the other; false when nothing is left to try. */
    suspect(
      talks: ModelMessage[][],
      isPrompt: (one: ModelMessage) => boolean,
      isUnclear: boolean,
    ): boolean {
      untried ??= suspectsIn(talks, isPrompt)
      const next = untried.shift()
      suspects = new Set(next)
      hasReason = !isUnclear
      return next !== undefined
    },

    /** A request without the suspects was answered. */
    answered() {
      learnt.set(name, mostPictures)
      const left = [...suspects]
      const hasNewResults = left.some((one) => 'role' in one && !one.isSuspected)
      for (const one of left) {
        if (hasReason || one.isSuspected) one.refusedBy = [...(one.refusedBy ?? []), name]
        one.isSuspected = true
      }
      suspects = new Set()
      untried = undefined
      return { isMarked: left.length > 0, hasNewResults }
    },
  }
}
