import { createRequire } from 'node:module'
import path from 'node:path'

/** Without them the characters of many Chinese documents are missing. */
const characterMaps = () =>
  path.join(
    path.dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json')),
    'cmaps/',
  )

async function loadLibrary() {
  // It wants them for drawing alone, and fails to load without them.
  const absent = class {}
  for (const name of ['DOMMatrix', 'ImageData', 'Path2D'])
    (globalThis as Record<string, unknown>)[name] ??= absent
  // @ts-expect-error It comes without types.
  await import('pdfjs-dist/legacy/build/pdf.worker.mjs')
  return import('pdfjs-dist/legacy/build/pdf.mjs')
}

export async function pdfText(data: Uint8Array): Promise<string> {
  const { getDocument } = await loadLibrary()
  const options = { cMapUrl: characterMaps(), cMapPacked: true, isEvalSupported: false }
  const document = await getDocument({ ...options, data, verbosity: 0 }).promise
  const pages: string[] = []
  for (let number = 1; number <= document.numPages; number++) {
    const { items } = await (await document.getPage(number)).getTextContent()
    const text = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
    pages.push(`# Page ${number}\n${text.join('')}`)
  }
  return pages.join('\n\n')
}
