// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isPlainDrawing } from '../../../shared/drawings/isPlainDrawing'
import { base64ToUtf8, svgAddress } from './base64'
import { extractInlineSvgsAsImageMarkdown } from './inlineSvg'
import { emptySvg, ensureSvgIntrinsicSize } from './svgSize'
import { injectThemeVarsToSvg } from './svgThemeVars'

const XMLNS = 'xmlns="http://www.w3.org/2000/svg"'

test.each([
  ['width="16" height="16"', '', false],
  ['width="150" viewBox="0 0 800 600"', '', true],
  ['width="100%"', '', true],
  ['stroke-width="300"', '', false],
  ['', `<text>${'x'.repeat(500)}</text>`, true],
  ['', `<path d="${'x'.repeat(500)}"/>`, false],
])('a drawing with %s becomes a picture: %s', (attributes, content, isPicture) => {
  const svg = `<svg ${attributes}>${content}</svg>`
  const text = extractInlineSvgsAsImageMarkdown(`Look: ${svg}, <svg`, (drawing) => drawing)
  expect(text.includes('![svg-flowchart](data:')).toBe(isPicture)
  expect(text.endsWith(', <svg')).toBe(true)
})

test.each([
  ['width="300" height="200px"', '300', '200px'],
  ['width="100%" viewBox="0 0 640 480"', '640', '480'],
  ['viewBox="0 0 0 480"', '1024', '1024'],
])('a drawing with %s is %s by %s', async (attributes, width, height) => {
  const address = await ensureSvgIntrinsicSize(svgAddress(`<svg ${attributes}><g/></svg>`))
  const svg = base64ToUtf8(address.split(',')[1]!)
  expect(svg).toContain(`width="${width}"`)
  expect(svg).toContain(`height="${height}"`)
  expect(svg).toContain(XMLNS)
  expect(base64ToUtf8(emptySvg(address)!.split(',')[1]!)).toBe(svg.replace('<g/>', ''))
})

test('while a drawing is tried, one that needs no trial takes its place', () => {
  const attributes = 'width="300" height="200" tabindex="0" style="filter: none"'
  const place = emptySvg(svgAddress(`<svg ${attributes}><g/></svg>`))!
  expect(isPlainDrawing(base64ToUtf8(place.split(',')[1]!))).toBe(true)
  // Cut short, it has none.
  expect(emptySvg('data:image/svg+xml;base64,PHN2Z')).toBeUndefined()
})

test("a picture takes the page's letters and colours along, and sensible ones where the page has none", () => {
  document.documentElement.style.setProperty('--color-text', '#123456')
  document.body.style.cssText = 'color: red; font: 14px "Noto Sans"'
  const svg =
    '<svg style="top: 0" font-size="9"><g fill="var(--color-text)" stroke="var( --text-success)"/></svg>'
  expect(injectThemeVarsToSvg(svg)).toContain(
    `<svg style="top: 0; --color-text: #123456; --text-success: #00d68f" font-size="9" color="red" font-family="'Noto Sans'">`,
  )
})
