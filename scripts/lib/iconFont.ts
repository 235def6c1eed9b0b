/*
 * Serves a virtual module whose default export is a small icon font as a data URL. On load, the
 * full font is first cut to one fixed look, then every word of the sources is shaped with it to
 * learn which words are symbol names. A second cut keeps the letters and just those symbols.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { Blob, Buffer as Text, Face, Font, shape } from 'harfbuzzjs'
import subsetFont from 'subset-font'
import type { Plugin } from 'vite'

const MODULE_ID = 'virtual:icon-font'
const FONT = createRequire(import.meta.url).resolve(
  'material-symbols/material-symbols-rounded.woff2',
)
const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789_'
const LOOK = { FILL: 0, wght: 400, GRAD: 0, opsz: 24 }

/** Every word of the sources, among them the names of the symbols that the page draws. */
function wordsIn(folder: string): Set<string> {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  const sources = files.filter((file) => /\.(vue|ts)$/.test(file) && !file.endsWith('.test.ts'))
  const text = sources.map((file) => readFileSync(path.join(folder, file), 'utf8')).join('\n')
  // A name put together at run time appears nowhere as a whole word, so its symbol would be left
  // out.
  return new Set(text.match(/\b[a-z][a-z0-9_]+\b/g))
}

/** The font shows a symbol where its name stands; this finds the character that a name stands for. */
function createSymbolIndex(font: Buffer) {
  // The copy gives the blob a buffer with just the font's bytes, as a Node.js Buffer may be a view
  // into a larger one.
  const face = new Face(new Blob(new Uint8Array(font).buffer))
  const drawing = new Font(face)
  const glyphsOf = (text: string) => {
    const buffer = new Text()
    buffer.addText(text)
    buffer.guessSegmentProperties()
    shape(drawing, buffer)
    return buffer.getGlyphInfos().map((glyph) => glyph.codepoint)
  }
  const characters = [...face.collectUnicodes()].map((code) => String.fromCodePoint(code))
  const byGlyph = new Map(characters.map((character) => [glyphsOf(character)[0], character]))
  return (name: string) => {
    const glyphs = glyphsOf(name)
    // A symbol's name merges into one glyph, while an ordinary word keeps one for each letter.
    return glyphs.length === 1 ? byGlyph.get(glyphs[0]) : undefined
  }
}

/**
 * The private use area, U+E000 to U+F8FF.
 */
const privateCharacters = () =>
  Array.from({ length: 0x1900 }, (_, index) => String.fromCharCode(0xe000 + index)).join('')

async function cutFont(folder: string): Promise<Buffer> {
  // Without this option the cut would also keep every symbol that the letters can spell.
  const options = { noLayoutClosure: true, variationAxes: LOOK }
  const symbols = await subsetFont(readFileSync(FONT), LETTERS + privateCharacters(), {
    ...options,
    targetFormat: 'truetype',
  })
  const symbolOf = createSymbolIndex(symbols)
  const used = [...wordsIn(folder)].map((word) => symbolOf(word) ?? '').join('')
  return subsetFont(symbols, LETTERS + used, { noLayoutClosure: true, targetFormat: 'woff2' })
}

/** Gives the page the symbols that its sources name, in a few kilobytes instead of five megabytes. */
export function iconFont(folder: string): Plugin {
  return {
    name: 'icon-font',
    // The leading zero byte is the Rollup convention that keeps other plugins away from a virtual
    // module.
    resolveId: (id) => (id === MODULE_ID ? `\0${MODULE_ID}` : undefined),
    async load(id) {
      if (id !== `\0${MODULE_ID}`) return
      const font = await cutFont(folder)
      return `export default 'data:font/woff2;base64,${font.toString('base64')}'`
    },
  }
}
