import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { isRecord } from '../../src/shared/isRecord'

export interface Passage {
  course: string
  text: string
}

/** Beside the sources, and from where they are built to. */
const SAMPLES = ['../samples', '../services/samples']
  .map((place) => path.join(import.meta.dirname, place))
  .find((folder) => existsSync(folder))!

const MAX_PASSAGES = 5
const TEXT_KEYS = ['title', 'heading', 'brief', 'text']

/** What people read of a course, not how it is shown. */
function textsOf(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(textsOf)
  if (!isRecord(value)) return []
  const own = TEXT_KEYS.map((key) => value[key]).filter((text) => typeof text === 'string')
  return [own.join('\n'), ...Object.values(value).flatMap(textsOf)].filter(Boolean)
}

const withoutTags = (html: string) =>
  html
    .replace(/<(script|style|svg)\b[\s\S]*?<\/\1>|<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

const READERS: Record<string, (content: string) => { title: string; texts: string[] }> = {
  '.json'(content) {
    const course: unknown = JSON.parse(content)
    const title = isRecord(course) ? String(course.title ?? '') : ''
    return { title, texts: textsOf(course) }
  },
  '.html'(content) {
    const [head = '', body = ''] = content.split('</head>')
    const title = /<title>(.*?)<\/title>/.exec(head)?.[1] ?? ''
    return {
      title,
      texts: body
        .split(/(?=<h\d)/)
        .map(withoutTags)
        .filter(Boolean),
    }
  },
}

/** Read anew each time, so that a course that is being written is found as it is. */
export function readCourseTexts(): Passage[] {
  const files = readdirSync(SAMPLES, { recursive: true }).map(String)
  return files.flatMap((name) => {
    const { title, texts } = READERS[path.extname(name)]?.(
      readFileSync(path.join(SAMPLES, name), 'utf8'),
    ) ?? { title: '', texts: [] }
    const course = title || path.basename(path.dirname(name))
    return texts.map((text) => ({ course, text }))
  })
}

/** Every word must be there; the passage that names them most often comes first. */
export function searchPassages(passages: Passage[], query: string): Passage[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean)
  const countIn = ({ course, text }: Passage) => {
    const content = `${course}\n${text}`.toLowerCase()
    const counts = words.map((word) => content.split(word).length - 1)
    return counts.includes(0) ? 0 : counts.reduce((sum, count) => sum + count, 0)
  }
  return passages
    .map((passage) => ({ passage, count: countIn(passage) }))
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count)
    .slice(0, MAX_PASSAGES)
    .map(({ passage }) => passage)
}
