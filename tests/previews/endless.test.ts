import JSZip from 'jszip'
import { beforeAll, expect, test } from 'vitest'
import { makePptx } from '../../agent/practice/samples/office/makePptx'
import { endlessDrawings } from '../support/endlessDrawings'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
const files: Files = {}

beforeAll(async () => {
  await serveFiles(stage.page, files)
  await stage.page.evaluate(() => window.previews.setLocale('zh-CN'))
})

const open = (name: string) => stage.page.evaluate((path) => void window.previews.show(path), name)
const see = (text: string) => expect.poll(() => readPreview(stage.page)).toContain(text)

const SIZE = 'width="600" height="400"'
const drawings = endlessDrawings(SIZE)
const { use, pattern } = Object.fromEntries(drawings)
const paint = (write: (id: string) => string) =>
  pattern!.replace(/style="fill: url\(#(\w+)\)"/g, (_, id: string) => write(id))
const rules = Array.from({ length: 5000 }, (_, at) => `g:nth-child(${at}) { fill: url(#p${at}) }`)

test.each([
  ...drawings,
  ['a name that spells nothing', use!.replace('<defs>', '<use href="#%"/><defs>')],
  [
    'another name for links',
    use!
      .replaceAll(' href', ' l:href')
      .replace('<svg', '<svg xmlns:l="http://www.w3.org/1999/xlink"'),
  ],
  [
    'a selector with a namespace',
    use!.replace('<defs>', '<style>@namespace s url(s); s|rect { fill: url(#x) }</style><defs>'),
  ],
  ['capitals', paint((id) => `fill="URL(#${id})"`)],
  ['escapes', paint((id) => `fill="u\\72l(\\23 ${id})"`)],
  [
    'variables',
    paint((id) => `style="--p: url(#${id})"`).replaceAll('<rect', '<rect fill="var(--p)"'),
  ],
  [
    'filters that take minutes',
    `<svg xmlns="http://www.w3.org/2000/svg" ${SIZE}><filter id="f" width="900%">${'<feGaussianBlur stdDeviation="200"/>'.repeat(60)}</filter>${'<rect width="600" height="400" filter="url(#f)"/>'.repeat(40)}</svg>`,
  ],
  [
    'thousands of rules for all its shapes',
    `<svg xmlns="http://www.w3.org/2000/svg" ${SIZE}><style>${rules.join('')}</style>${'<g/>'.repeat(5000)}</svg>`,
  ],
])('a drawing without end shows as a line within a text: %s', async (name, svg) => {
  files[`${name}.md`] = `Before ![](data:image/svg+xml;base64,${btoa(svg)})`
  await open(`${name}.md`)
  await see('Before 图形过于复杂，无法显示')
  await stage.page.screenshot()
})

test('a slide whose markup is broken holds nothing up', async () => {
  const deck = await JSZip.loadAsync(await makePptx(['One', 'Two']))
  deck.file('ppt/slides/slide2.xml', '<p:sld><a b</p:sld>')
  files['broken.pptx'] = await deck.generateAsync({ type: 'nodebuffer' })
  await open('broken.pptx')
  await see('One')
})
