import { showAsText } from './parseMarkdown'
import { renderPieces } from './renderPieces'
import { sanitizeRenderedHtml } from './sanitizeRenderedHtml'

/** A shorter text is read before a worker has started. */
const SHORT = 20_000

async function render(source: string): Promise<string[]> {
  if (source.length <= SHORT) return renderPieces(source)
  const worker = new Worker(new URL('./markdownWorker.ts', import.meta.url), { type: 'module' })
  const pieces = new Promise<string[]>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) => resolve(data))
    worker.addEventListener('error', ({ message }) => reject(new Error(message)))
  })
  worker.postMessage(source)
  return pieces.finally(() => worker.terminate())
}

/** The markup of a text piece by piece, so that a long one never holds up the page. */
export async function* parseInPieces(source: string): AsyncGenerator<string> {
  const pieces = await render(source).catch((error) => [showAsText(source, error)])
  for (const piece of pieces) yield sanitizeRenderedHtml(piece)
}
