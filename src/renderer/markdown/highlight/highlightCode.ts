import type { HighlightReply, HighlightRequest } from './messages'

const HIGHLIGHT_CACHE_MAX = 64
/** Longer code would take the highlighter seconds. */
const MAX_LENGTH = 1_000_000

type Pieces = string[] | undefined

const known = new Map<string, Promise<Pieces>>()
const waiting = new Map<number, (pieces: Pieces) => void>()
let worker: Worker | undefined
let lastId = 0

function forgetWorker(): void {
  worker?.terminate()
  worker = undefined
  for (const answer of waiting.values()) answer(undefined)
  waiting.clear()
}

function startWorker(): Worker {
  const started = new Worker(new URL('./highlightWorker.ts', import.meta.url), { type: 'module' })
  started.addEventListener('message', ({ data }: MessageEvent<HighlightReply>) => {
    waiting.get(data.id)?.(data.pieces)
    waiting.delete(data.id)
  })
  started.addEventListener('error', forgetWorker)
  return started
}

function ask(request: Omit<HighlightRequest, 'id'>): Promise<Pieces> {
  return new Promise((resolve) => {
    const id = ++lastId
    waiting.set(id, resolve)
    worker ??= startWorker()
    worker.postMessage({ ...request, id } satisfies HighlightRequest)
  })
}

/**
 * Resolves to coloured markup, cut at the given characters of the code; to nothing where the code
 * stays plain. The highlighter works beside the page, so no code, however odd, holds that up.
 */
export function highlightCode(code: string, lang: string, cuts: number[] = []): Promise<Pieces> {
  const language = lang.toLowerCase()
  if (!language || code.length > MAX_LENGTH) return Promise.resolve(undefined)
  const key = `${language}:${cuts}:${code}`
  const pieces = known.get(key) ?? ask({ code, language, cuts })
  known.delete(key)
  known.set(key, pieces)
  if (known.size > HIGHLIGHT_CACHE_MAX) known.delete(known.keys().next().value!)
  return pieces
}
