import { distance } from 'fastest-levenshtein'
import { wait } from '../../../../shared/wait'
import type { CanvasPlan } from '../plan/canvasPlan'

/** How much an address must resemble the only one that could be meant. */
const FUZZY_THRESHOLD_SINGLE = 0.6
/** The best of several, and how far it must be ahead of the next. */
const FUZZY_THRESHOLD_MULTI = 0.9
const FUZZY_MARGIN = 0.06

const signatureOf = (address: string): string | undefined =>
  /[?&]q-signature=([^&]+)/i.exec(address)?.[1]

function indexBySignature(addresses: string[]): Map<string, string | undefined> {
  const index = new Map<string, string | undefined>()
  for (const address of addresses) {
    const signature = signatureOf(address)
    // Which of several is meant can't be told.
    if (signature) index.set(signature, index.has(signature) ? undefined : address)
  }
  return index
}

const similarity = (one: string, other: string): number =>
  one === other ? 1 : 1 - distance(one, other) / Math.max(one.length, other.length)

function findResembling(address: string, known: string[]): string | undefined {
  const scores = known.map((one) => similarity(address, one))
  const best = Math.max(...scores)
  const at = scores.indexOf(best)
  const next = Math.max(...scores.filter((_, index) => index !== at))
  const isMeant =
    known.length === 1
      ? best >= FUZZY_THRESHOLD_SINGLE
      : best >= FUZZY_THRESHOLD_MULTI && best - next >= FUZZY_MARGIN
  return isMeant ? known[at] : undefined
}

/**
 * Agents copy long signed addresses with small mistakes: puts back the one of the conversation that is
 * meant. Answers how many.
 */
export async function repairPlanImageUrls(plan: CanvasPlan, known: string[]): Promise<number> {
  if (known.length === 0) return 0
  const bySignature = indexBySignature(known)
  let repaired = 0
  for (const image of plan.modules.flatMap(({ images }) => images)) {
    if (!/^https?:\/\//i.test(image.url) || known.includes(image.url)) continue
    const meant = bySignature.get(signatureOf(image.url) ?? '') ?? findResembling(image.url, known)
    // A comparison with a hundred addresses takes a while.
    await wait()
    if (!meant) continue
    image.url = meant
    repaired++
  }
  return repaired
}
