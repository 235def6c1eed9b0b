import { createRequire } from 'node:module'
import path from 'node:path'
import type { PDFPageProxy } from 'pdfjs-dist'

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

/** What somebody has filled into a form, which is no part of the text. */
async function readFields(page: PDFPageProxy): Promise<string[]> {
  const annotations = await page.getAnnotations()
  return annotations.flatMap(({ fieldName, alternativeText, fieldValue }) =>
    fieldName && fieldValue?.length ? `${alternativeText || fieldName}: ${fieldValue}` : [],
  )
}

export async function pdfText(data: Uint8Array): Promise<string> {
  const { getDocument } = await loadLibrary()
  const options = { cMapUrl: characterMaps(), cMapPacked: true, isEvalSupported: false }
  const document = await getDocument({ ...options, data, verbosity: 0 }).promise
  const pages: string[] = []
  for (let number = 1; number <= document.numPages; number++) {
    const page = await document.getPage(number)
    const { items } = await page.getTextContent()
    const text = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
    pages.push([`# Page ${number}`, text.join(''), ...(await readFields(page))].join('\n'))
  }
  return pages.join('\n\n')
}
