import { isRecord } from '../../../src/shared/isRecord'
import { CODES, WORDS } from './meanings'
import type { Meaning } from './meanings'
import { titleIn } from './reasons'

/** What a service means, and what its own words tell besides; lengths are in tokens. */
export interface Refusal {
  meaning: Meaning
  /** How long the service wants to be left alone. */
  waitMs?: number
  /** How much the model can keep in mind. */
  window?: number
  /** How long the prompt was, or else the prompt and the answer that was asked for. */
  prompt?: number
  sum?: number
  /** The longest answer of this model. */
  answer?: number
  /** The longest answer that there is credit for. */
  affordable?: number
  pictures?: number
  /** The field that it doesn't know, and the name by which it does. */
  field?: string
  instead?: string
}

/** In these some services repeat what they were sent. */
const ECHO = /input$/

/** All that stands in an answer, also where a gateway wraps another service's as text, by its fields. */
function saidIn(value: unknown, name = ''): Array<[name: string, said: string]> {
  if (typeof value === 'string' && /^\s*<[a-z!]/i.test(value)) return [[name, titleIn(value)]]
  if (typeof value === 'string' && /^\s*[{[]/.test(value)) {
    try {
      return saidIn(JSON.parse(value), name)
    } catch {
      return [[name, value]]
    }
  }
  if (Array.isArray(value)) return value.flatMap((one) => saidIn(one, name))
  if (isRecord(value))
    return Object.entries(value).flatMap(([key, one]) => (ECHO.test(key) ? [] : saidIn(one, key)))
  return value == null ? [] : [[name, String(value)]]
}

/** Given in seconds, or as a date. */
function waitInHeader(given?: string): number {
  if (!given) return 0
  const seconds = Number(given)
  const ms = Number.isNaN(seconds) ? Date.parse(given) - Date.now() : seconds * 1000
  return Math.max(0, ms || 0)
}

const WAIT =
  /(?:again|retry) (?:in|after) (?:(?<hours>\d+)h)?(?:(?<minutes>\d+)m)?(?:(?<seconds>[\d.]+) ?s)?/gi

function waitInWords(text: string): number {
  const waits = [...text.matchAll(WAIT)].map(({ groups }) => {
    const { hours = 0, minutes = 0, seconds = 0 } = groups!
    return (Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)) * 1000
  })
  return Math.max(0, ...waits)
}

const LONGEST_END = 5000

/** Some services quote the whole request, pictures included, before their reason or after it. */
const endsOf = (text: string) =>
  text.length > 2 * LONGEST_END
    ? `${text.slice(0, LONGEST_END)} … ${text.slice(-LONGEST_END)}`
    : text

const isStatus = (code: number) => code >= 400 && code < 600

/** Judges by code first, then by words, then by status: services use one status for many things. */
export function readRefusal(
  body: unknown,
  status?: number,
  headers: Record<string, string> = {},
): Refusal {
  const said = saidIn(body)
  // Within an answer the status of a failure stands as its code.
  const codes = said.map(([name, one]) => (/code|status/i.test(name) ? Number(one) : 0))
  const given = status ?? codes.find(isStatus) ?? ''
  const text = endsOf([given, ...said.map(([, one]) => one)].join(' '))
    .replace(/\s+/g, ' ')
    // As in "131,072", but not in "[1,512]".
    .replace(/(?<=\d)(?<!\[\d),(?=\d{3}\b)/g, '')
  const code = said.flatMap(([name, one]) => CODES.get(one) ?? CODES.get(`${name} ${one}`) ?? [])[0]
  const fits = ([meaning, words]: (typeof WORDS)[number]) =>
    (!code || meaning === code) && words.test(text)
  const [meaning, words] = WORDS.find(fits) ?? []
  const { above, ...found } = words?.exec(text)?.groups ?? {}
  const known = Object.entries({ ...found, ...(above && { answer: Number(above) - 1 }) })
  return {
    ...Object.fromEntries(known.map(([name, one]) => [name, Number(one) || one])),
    meaning: code ?? meaning ?? 'unclear',
    waitMs: Math.max(waitInHeader(headers['retry-after']), waitInWords(text)),
  }
}
