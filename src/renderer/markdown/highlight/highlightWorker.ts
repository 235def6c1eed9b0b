/*
 * Runs in a worker: each message holds code, its language and the cuts, and is answered by one
 * message with the same id. The languages are registered once, when the worker starts, before it
 * listens.
 */
import highlighter from 'highlight.js/lib/common'
import dart from 'highlight.js/lib/languages/dart'
import dockerfile from 'highlight.js/lib/languages/dockerfile'
import dos from 'highlight.js/lib/languages/dos'
import latex from 'highlight.js/lib/languages/latex'
import matlab from 'highlight.js/lib/languages/matlab'
import powershell from 'highlight.js/lib/languages/powershell'
import scala from 'highlight.js/lib/languages/scala'
import { cutMarkup } from './cutMarkup'
import type { HighlightReply, HighlightRequest } from './messages'

const MORE = { dart, dockerfile, dos, latex, matlab, powershell, scala }
for (const [name, language] of Object.entries(MORE)) highlighter.registerLanguage(name, language)
highlighter.registerAliases('vue', { languageName: 'xml' })

function highlight({ code, language, cuts }: HighlightRequest): string[] | undefined {
  if (!highlighter.getLanguage(language)) return undefined
  // With ignoreIllegals, code that breaks its language's grammar is still coloured instead of
  // throwing.
  return cutMarkup(highlighter.highlight(code, { language, ignoreIllegals: true }).value, cuts)
}

self.addEventListener('message', ({ data }: MessageEvent<HighlightRequest>) => {
  let pieces: string[] | undefined
  try {
    pieces = highlight(data)
  } catch (error) {
    console.warn('[highlight] The code stays plain:', error)
  }
  // A failure is answered too, without pieces; otherwise the promise waiting for this id on the
  // page would stay open.
  self.postMessage({ id: data.id, pieces } satisfies HighlightReply)
})
