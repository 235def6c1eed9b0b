import type { ModelMessage } from 'ai'
import { nameOf } from '../settings'
import type { ModelSettings } from '../settings'
import { fewerPictures, pictureLoad, UNSEEN } from './room/fewerPictures'
import type { PictureLoad } from './room/fewerPictures'
import { withoutPictures } from './room/withoutPictures'
import { hasSuspected, withoutSuspected } from './room/withoutSuspected'

const BLIND = 'this model sees no pictures'
const ANY: PictureLoad = { count: Infinity, size: Infinity }

/** How many pictures each model takes, by its service's address and its name. */
const learnt = new Map<string, PictureLoad>()

/** What may be the reason of a refusal that gives none, in the order in which it is left out. */
type Suspect = 'pictures' | 'results'
const SUSPECTS: Suspect[] = ['pictures', 'results']

/** What a model's requests go without, while the conversation keeps it for others. */
export function createLeftOut(settings: ModelSettings) {
  const { seesPictures = true } = settings
  const name = nameOf(settings)
  let most = learnt.get(name) ?? ANY
  /** The size to try in this turn: how much less it takes nobody knows. */
  let largest = Infinity
  let missing: ReadonlySet<Suspect> = new Set()
  let untried = SUSPECTS
  /** Left out until the turn ends. */
  const proven = new Set<Suspect>()
  let hasSpokenBlindly = false

  const isBlind = () => !seesPictures || most.count === 0

  /** The same conversation as the model's service takes it. */
  function from(messages: ModelMessage[]): ModelMessage[] {
    const reason = isBlind() ? BLIND : missing.has('pictures') ? UNSEEN : ''
    const seen = reason
      ? messages.map((message) => withoutPictures(message, reason))
      : (fewerPictures(messages, { ...most, size: Math.min(most.size, largest) }, 1) ?? messages)
    return missing.has('results') ? seen.map(withoutSuspected) : seen
  }

  return {
    from,
    isBlind,
    has: (suspect: Suspect) => missing.has(suspect),

    /** The model takes no more than so many, or less than this time; false when it was shown no more. */
    learnPictures(messages: ModelMessage[], count?: number): boolean {
      const shown = pictureLoad(from(messages))
      if (count === undefined) {
        most = { ...most, size: shown.size - 1 }
        largest = shown.size / 2
      } else most = { ...most, count }
      return pictureLoad(from(messages)).count < shown.count
    },

    /** Leaves out one suspect after the other; undefined when nothing is left to try. */
    suspect(messages: ModelMessage[]): Suspect | undefined {
      const isThere = {
        pictures: pictureLoad(from(messages)).count > 0,
        results: hasSuspected(messages),
      }
      const next = untried.find((one) => isThere[one])
      untried = next ? untried.slice(untried.indexOf(next) + 1) : []
      if (next) missing = new Set([...proven, next])
      return next
    },

    /** A request without all this was answered. */
    answered(): void {
      learnt.set(name, most)
      // What a filter refuses it refuses again, but pictures are worth a second try.
      if (missing.has('results')) proven.add('results')
      if (missing.has('pictures') && hasSpokenBlindly) proven.add('pictures')
      hasSpokenBlindly ||= missing.has('pictures')
      missing = new Set(proven)
      untried = SUSPECTS
    },
  }
}
