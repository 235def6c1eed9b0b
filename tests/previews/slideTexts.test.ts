import { beforeAll, expect, test } from 'vitest'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { add, makeDeck, SLIDE } from './makeDeck'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
const files: Files = {}

beforeAll(() => serveFiles(stage.page, files))

/** Shows a deck of one slide, and waits for a text on it. */
async function open(parts: Parameters<typeof makeDeck>[1], text: string): Promise<void> {
  const name = `${Object.keys(files).length}.pptx`
  files[name] = await makeDeck([''], parts)
  await stage.page.evaluate((file) => void window.previews.show(file), name)
  await expect.poll(() => readPreview(stage.page)).toContain(text)
}

const run = (text: string) => `<a:r><a:rPr sz="2800"/><a:t>${text}</a:t></a:r>`
/** Gives the slide's text box, which is 720 by 144 points large, another text. */
const write = (paragraphs: string, body = '<a:bodyPr/>') => ({
  [SLIDE]: (markup: string) =>
    markup.replace(/(?<=<p:txBody>).*(?=<\/p:txBody>)/s, `${body}<a:lstStyle/>${paragraphs}`),
})

const DIGIT = 'type="arabicPeriod"'
const LETTER = 'type="alphaLcParenR"'
const CIRCLE = 'type="circleNumDbPlain"'
const CHINESE = 'type="ea1JpnChsDbPeriod"'

test('lists count on where they go on, and anew where another begins', async () => {
  /** The number that each paragraph has, its level, and what the deck says. */
  const paragraphs: [number: string, level: number, numbering: string][] = [
    ['1.', 0, `${DIGIT} startAt="1"`],
    ['2.', 0, `${DIGIT} startAt="1"`],
    ['a)', 1, LETTER],
    ['b)', 1, LETTER],
    ['3.', 0, `${DIGIT} startAt="1"`],
    ['a)', 1, LETTER],
    ['', 0, ''],
    ['1.', 0, `${DIGIT} startAt="1"`],
    ['2.', 0, `${DIGIT} startAt="1"`],
    ['7.', 0, `${DIGIT} startAt="7"`],
    ['8.', 0, `${DIGIT} startAt="7"`],
    ['', 0, ''],
    ['9.', 0, DIGIT],
    ['①', 1, CIRCLE],
    ['②', 1, CIRCLE],
    ['九.', 0, `${CHINESE} startAt="9"`],
    ['十.', 0, `${CHINESE} startAt="9"`],
  ]
  const markup = paragraphs.map(([number, level, numbering]) => {
    const bullet = numbering && `<a:buAutoNum ${numbering}/>`
    return `<a:p><a:pPr lvl="${level}">${bullet}</a:pPr>${run(`is ${number || 'none'}`)}</a:p>`
  })
  const read = paragraphs.map(([number]) => (number ? `${number} is ${number}` : 'is none'))
  await open(write(markup.join('')), read.join(' '))
})

const WORDS = 'Teams move through these stages, and throughout they return to what was said. '

test.each(['t', 'ctr', 'b'])(
  'a text that is to fit its place fills it, and keeps its words there (%s)',
  async (anchor) => {
    const body = `<a:bodyPr wrap="square" anchor="${anchor}"><a:normAutofit/></a:bodyPr>`
    await open(write(`<a:p>${run(WORDS.repeat(6))}</a:p>`, body), WORDS)
    const [above, filled, below] = await stage.page.evaluate(() => {
      const { shadowRoot } = document.querySelector('.task-space__slides')!
      const box = shadowRoot!.querySelector('path')!.getBoundingClientRect()
      const words = document.createRange()
      words.selectNodeContents(shadowRoot!.querySelector('.slide span')!)
      const text = words.getBoundingClientRect()
      return [text.top - box.top, text.height / box.height, box.bottom - text.bottom]
    })
    expect(above).toBeGreaterThanOrEqual(0)
    expect(below).toBeGreaterThanOrEqual(0)
    expect(filled).toBeGreaterThan(0.75)
  },
)

test('a text whose place has no height keeps its size', async () => {
  const body = '<a:bodyPr><a:normAutofit/></a:bodyPr>'
  const parts = write(`<a:p>${run('Readable')}</a:p>`, body)
  const flat = (markup: string) => parts[SLIDE](markup).replace('cy="1828800"', 'cy="0"')
  await open({ [SLIDE]: flat }, 'Readable')
  const { height } = await stage.page.$eval('.task-space__slides >>> .slide span', (text) =>
    text.getBoundingClientRect().toJSON(),
  )
  expect(height).toBeGreaterThan(20)
})

test('a line ends between words, also where rules for Chinese punctuation are off', async () => {
  await open(write(`<a:p><a:pPr eaLnBrk="0"/>${run(WORDS.repeat(2))}</a:p>`), WORDS)
  const broken = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__slides')!
    const text = shadowRoot!.querySelector('.slide span')!.firstChild as Text
    return Array.from(text.data.matchAll(/\w+/g)).flatMap(({ index, 0: word }) => {
      const range = document.createRange()
      range.setStart(text, index)
      range.setEnd(text, index + word.length)
      return range.getClientRects().length > 1 ? word : []
    })
  })
  expect(broken).toEqual([])
})

test('a table shows the rows that a long text pushes down', async () => {
  const row = (text: string) =>
    `<a:tr h="370840"><a:tc><a:txBody><a:bodyPr/><a:p>${run(text)}</a:p></a:txBody></a:tc></a:tr>`
  const table =
    '<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>' +
    '<p:xfrm><a:off x="0" y="0"/><a:ext cx="3048000" cy="741680"/></p:xfrm><a:graphic>' +
    '<a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table">' +
    `<a:tbl><a:tblGrid><a:gridCol w="3048000"/></a:tblGrid>${row(WORDS)}${row('Last')}</a:tbl>` +
    '</a:graphicData></a:graphic></p:graphicFrame>'
  await open({ [SLIDE]: add(table) }, 'Last')
  const isShown = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__slides')!
    const cell = shadowRoot!.querySelector('tr:last-child td')!
    const { left, top } = cell.getBoundingClientRect()
    return cell.contains(shadowRoot!.elementFromPoint(left + 9, top + 9))
  })
  expect(isShown).toBe(true)
})

test('a text box looks as the deck has it, not as its master has other texts', async () => {
  const style = (align: string, size: number) =>
    `<a:lvl1pPr algn="${align}"><a:defRPr sz="${size}"/></a:lvl1pPr>`
  await open(
    {
      ...write('<a:p><a:r><a:t>Plain</a:t></a:r></a:p>'),
      'ppt/presentation.xml': (markup) =>
        markup.replace(
          '</p:presentation>',
          `<p:defaultTextStyle>${style('ctr', 2400)}</p:defaultTextStyle>$&`,
        ),
      'ppt/slideMasters/slideMaster1.xml': (markup) =>
        markup.replace('<p:otherStyle/>', `<p:otherStyle>${style('l', 1000)}</p:otherStyle>`),
    },
    'Plain',
  )
  const looks = await stage.page.$eval('.task-space__slides >>> .slide span', (text) => {
    const { fontSize, textAlign } = getComputedStyle(text)
    return [fontSize, textAlign]
  })
  expect(looks).toEqual(['32px', 'center'])
})
