// Checks the plan of a canvas, and mends what can be mended: `node check-plan.mjs FILE`.
import { readFileSync, writeFileSync } from 'node:fs'

/**
 * Modules with any other key are dropped by check.
 */
const KEYS = [
  'background',
  'research',
  'people',
  'scenarios',
  'problems',
  'inspirations',
  'strategies',
]
const EDGE_TYPES = ['sequence', 'cause', 'composition', 'inspiration']
/**
 * Longer texts are reported, not cut.
 */
const MAX_HEADING = 18
const MAX_BODY = 120

/** Reads strings as they were meant: a quotation mark ends one only where something else can follow. */
function mendText(text) {
  let mended = ''
  let isInside = false
  for (let at = 0; at < text.length; at++) {
    const character = text[at]
    const rest = text.slice(at + 1, at + 200)
    // Outside strings only a comma before a closing bracket is dropped: `[1, ]` becomes `[1 ]`.
    // Inside strings the same characters are text and stay.
    if (!isInside) {
      if (character === '"') isInside = true
      if (character !== ',' || !/^\s*[}\]]/.test(rest)) mended += character
    } else if (character === '\\') {
      // A backslash that starts no escape is doubled, so `C:\dir` keeps its backslash. A real
      // escape is copied with its next character, or the mark in `\"` would be taken for the end
      // of the string.
      const isEscape = /^(?:["\\/bfnrt]|u[\da-f]{4})/i.test(rest)
      mended += isEscape ? character + text[++at] : '\\\\'
    } else if (character === '"') {
      // In `"the "quiet" room"}` the marks around quiet are followed by a letter and by a space
      // with a letter, so they are text and become ”. The last one stands before } and ends the
      // string.
      isInside = !/^\s*(?:[,:}\]]|$)/.test(rest)
      mended += isInside ? '”' : character
    } else mended += character < ' ' ? JSON.stringify(character).slice(1, -1) : character
  }
  return mended
}

function parse(text) {
  const inner = text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)
  // From the least changed to the most: a text that is a plan already never goes through mendText,
  // which guesses.
  for (const candidate of [text, inner, mendText(inner)])
    try {
      const plan = JSON.parse(candidate)
      if (Array.isArray(plan?.modules)) return plan
    } catch {
      // The next one may do.
    }
  return undefined
}

const isText = (value) => typeof value === 'string' && value.trim() !== ''
const isCard = (card) => isText(card?.id) && isText(card.body)
const isEdge = (edge) => edge?.from !== edge?.to && EDGE_TYPES.includes(edge?.type)
const isImage = (image) => isText(image?.id) && isText(image.url) && isCard(image.note)

function checkModule(module, notes) {
  const { key, title = '' } = module ?? {}
  // A missing list, or a value that is no list, becomes an empty one without a note; only dropped
  // items are reported.
  function keep(name, isValid) {
    const all = Array.isArray(module?.[name]) ? module[name] : []
    const valid = all.filter(isValid)
    if (valid.length < all.length)
      notes.push(`${key}：去掉了 ${all.length - valid.length} 项无效的 ${name}`)
    return valid
  }
  const cards = keep('cards', isCard)
  const images = keep('images', isImage)
  const texts = [...cards, ...images.map(({ note }) => note)]
  // Edges may join cards, notes and images, so their ids share one list. A duplicate is only
  // reported, as nothing tells which one an edge means.
  const ids = [...texts, ...images].map(({ id }) => id)
  if (new Set(ids).size < ids.length) notes.push(`${key}：有重复的 id，连线可能连错，请改正`)
  const edges = keep(
    'edges',
    (edge) => isEdge(edge) && ids.includes(edge.from) && ids.includes(edge.to),
  )
  // The body is known to be text by now, but the heading may be missing, hence the ?. for it
  // alone.
  for (const { id, heading, body } of texts)
    if (heading?.length > MAX_HEADING || body.length > MAX_BODY)
      notes.push(`${key}：${id} 太长，请精简`)
  return { key, title, cards, images, edges }
}

function check(plan, notes) {
  const known = plan.modules.filter((module) => KEYS.includes(module?.key))
  if (known.length < plan.modules.length) notes.push('去掉了 key 不在表中的模块')
  // Invalid cards and images go first, so a module that loses all of them goes as well.
  const modules = known
    .map((module) => checkModule(module, notes))
    .filter(({ cards, images }) => cards.length + images.length > 0)
  // Other fields of the plan are kept; the spread comes first so that the new status and modules
  // win. An empty plan still counts as valid and exits with 0.
  return { ...plan, generationStatus: modules.length > 0 ? 'success' : 'empty', modules }
}

const file = process.argv[2]
const text = readFileSync(file, 'utf8')
const plan = parse(text)
const notes = []
const checked = plan
  ? check(plan, notes)
  : { generationStatus: 'error', modules: [], raw_output: text }
// Overwrites the input in either case, with the unreadable text kept in raw_output.
writeFileSync(file, `${JSON.stringify(checked, null, 2)}\n`)
console.log(plan ? ['校验通过', ...notes].join('\n- ') : '无法修复：不是合法的计划，请重新写入')
process.exitCode = plan ? 0 : 1
