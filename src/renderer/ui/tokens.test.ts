/*
 * Reads the page's components and style sheets as text and fails with a list of custom properties
 * that are declared neither in the shared tokens nor in the file using them.
 */
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'

const PAGE = path.resolve(import.meta.dirname, '..')
const read = (file: string) => readFileSync(path.join(PAGE, file), 'utf8')
const declaredIn = (text: string) => new Set(text.match(/--[\w-]+(?=['"]?\s*:)/g))

test('a misspelt token, which the browser would pass over in silence, is found', () => {
  const tokens = declaredIn(read('ui/tokens.css'))
  const files = readdirSync(PAGE, { recursive: true, encoding: 'utf8' })
  const unknown = files
    .filter((file) => /\.(vue|css)$/.test(file) && !file.startsWith('splash'))
    .flatMap((file) => {
      const text = read(file)
      const own = declaredIn(text)
      // Only a use without a fallback is matched: var(--a) is checked, while var(--a, 0) is passed
      // over.
      const used = [...text.matchAll(/var\((--[\w-]+)\)/g)].map(([, name]) => name!)
      const missing = used.filter((name) => !tokens.has(name) && !own.has(name))
      return missing.map((name) => `${file}: ${name}`)
    })
  expect(unknown).toEqual([])
})
