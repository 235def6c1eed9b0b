/*
 * Builds the plan of a canvas from a chat history by fixed rules. Each sentence of the user
 * becomes a card in the module that sortSentence picks, and each picture becomes an image with a
 * note; edges join cards in the order they were said, and images to their notes. Modules are
 * created on first use.
 */
import { decoded } from '../../../src/shared/decoded'
import type { ChatMessage } from '../../types'
import { picturesOf, sentencesOf } from './conversationContent'
import { moduleTitle, PICTURES, sortSentence } from './sortSentence'

const MAX_HEADING = 18
const MAX_BODY = 120

/**
 * The ellipsis counts towards the length: a heading of 30 characters keeps at most 17 and the
 * sign.
 */
const shorten = (text: string, length: number) =>
  text.length > length ? `${text.slice(0, length - 1).trimEnd()}…` : text

/** Its first clause. */
const headingOf = (sentence: string) =>
  shorten(sentence.split(/[，,；;：:]|[。.！!？?]$/)[0]!.trim(), MAX_HEADING)

/** Without what the program has put before the user's own name. */
function nameOf(address: string): string {
  // Query and fragment go first, since a slash in them would be taken for a folder.
  const name = decoded(address.replace(/[?#].*$/, ''))
    .split('/')
    .at(-1)!
  // For example, "1700000000000-ab12-cat.png" becomes "cat.png"; if no name remains, the whole
  // address is used.
  return name.replace(/^\d{13}-\w+-/, '') || address
}

interface Module {
  key: string
  title: string
  cards: { id: string; heading: string; body: string }[]
  images: { id: string; url: string; note: { id: string; heading: string; body: string } }[]
  edges: { from: string; to: string; type: string }[]
}

/** Sorts what was said and shown, as far as that can be done without a model. */
export function buildPlan(history: ChatMessage[], isEnglish: boolean) {
  const modules = new Map<string, Module>()
  function moduleOf(key: string): Module {
    const title = moduleTitle(key, isEnglish)
    // A Map keeps the order of first insertion, so modules appear as the conversation first
    // touched them.
    const module = modules.get(key) ?? { key, title, cards: [], images: [], edges: [] }
    modules.set(key, module)
    return module
  }
  const sentences = sentencesOf(history)
  for (const sentence of sentences) {
    const { key, cards, edges } = moduleOf(sortSentence(sentence))
    const id = `${key}-${cards.length + 1}`
    // Read before the push, so the third problem gets an edge from problems-2 to problems-3.
    const before = cards.at(-1)
    if (before) edges.push({ from: before.id, to: id, type: 'sequence' })
    cards.push({ id, heading: headingOf(sentence), body: shorten(sentence, MAX_BODY) })
  }
  for (const url of picturesOf(history)) {
    const { images, edges } = moduleOf(PICTURES)
    const id = `picture-${images.length + 1}`
    const body = isEnglish ? 'Comes from the conversation.' : '来自本次对话。'
    const note = { id: `${id}-note`, heading: shorten(nameOf(url), MAX_HEADING), body }
    images.push({ id, url, note })
    edges.push({ from: id, to: note.id, type: 'inspiration' })
  }
  const name = isEnglish ? 'early research canvas' : '前期调研画布'
  return {
    fileName: sentences[0] ? `${headingOf(sentences[0])} · ${name}` : name,
    generationStatus: modules.size > 0 ? 'success' : 'empty',
    modules: [...modules.values()],
  }
}
