import { readFileSync } from 'node:fs'
import path from 'node:path'
import JSZip from 'jszip'
import { beforeAll, expect, test } from 'vitest'
import { makeSound } from '../../agent/practice/samples/makeSound'
import { makePdf } from '../../agent/practice/samples/makePdf'
import { makeDocx, paragraph } from '../../agent/practice/samples/office/makeDocx'
import { makePptx } from '../../agent/practice/samples/office/makePptx'
import { makeXlsx } from '../../agent/practice/samples/office/makeXlsx'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
const ICON = readFileSync(path.resolve(import.meta.dirname, '../../resources/images/icon.png'))
const files: Files = {}
const sample = (name: string) => readFileSync(path.resolve(import.meta.dirname, '../samples', name))
const FORMULA = '<row><c><f>SUM(B1:B1)</f></c></row>'
const LOCK = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(${'o'.repeat(32)})/U(${'u'.repeat(32)})>>/ID[(a)(b)]`
const LAST_CELL = '<row r="1048576"><c r="XFD1048576"><v>7</v></c></row>'

async function open(name: string, content: string | Buffer): Promise<void> {
  files[name] = content
  await stage.page.evaluate(
    (path, size) => {
      window.previews.sizes[path] = size
      window.previews.acts.length = 0
      void window.previews.show(path)
    },
    name,
    content.length,
  )
}

async function relate(file: JSZip, id: string, type: string, target: string): Promise<void> {
  const links = 'word/_rels/document.xml.rels'
  const given = await file.file(links)!.async('string')
  const link = `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/>`
  file.file(links, given.replace('</Relationships>', `${link}$&`))
}

const see = (text: string) => expect.poll(() => readPreview(stage.page)).toContain(text)
const acts = () => stage.page.evaluate(() => window.previews.acts)

beforeAll(async () => {
  await serveFiles(stage.page, files)
  await stage.page.evaluate(() => window.previews.setLocale('zh-CN'))
})

/** As Word wrote it until 2007. */
const OVAL_IN_A_GROUP =
  '<w:p><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:group style="width:200pt;height:60pt" coordsize="20,6">' +
  `<v:oval style="width:15;height:6"><v:textbox><w:txbxContent>${paragraph('In a group')}` +
  '</w:txbxContent></v:textbox></v:oval></v:group></w:pict></w:r></w:p>'

const control = (content: string) => `<w:sdt><w:sdtContent>${content}</w:sdtContent></w:sdt>`
const cell = (content: string) => `<w:tc>${content}</w:tc>`
const FORM = `<w:tbl><w:tr>${cell(paragraph('Name'))}${control(cell(paragraph('Ann')))}${cell(control(paragraph('Lee')))}</w:tr></w:tbl>`
const GUIDE = `<w:p><w:r><w:ruby><w:rt><w:r><w:t>míng</w:t></w:r></w:rt><w:rubyBase><w:r><w:t>明</w:t></w:r></w:rubyBase></w:ruby></w:r></w:p>`
const term = (name: string) => `<m:${name}><m:r><m:t>${name}</m:t></m:r></m:${name}>`
const FORMULA_OF_3 = `<w:p><m:oMath xmlns:m="m"><m:sSubSup>${term('e')}${term('sub')}${term('sup')}</m:sSubSup></m:oMath></w:p>`

test.each<[string, string, () => string | Buffer | Promise<Buffer>]>([
  ['a.txt', 'x <b>y</b>', () => 'x <b>y</b>'],
  ['ls.txt', 'list directory', () => 'N\bNA\bAM\bME\bE\n ls - list directory contents'],
  ['a.json', '12345678901234567890', () => '{"id":12345678901234567890}'],
  ['a.docx', '年度报告', () => makeDocx(paragraph('年度报告'))],
  ['a.xlsx', '数量', () => makeXlsx({ One: [['数量', 1.5]] })],
  ['a.xls', 'from a page', () => '<table><tr><td>from a page</td></tr></table>'],
  ['a.pptx', '第二页', () => makePptx(['One', '第二页'])],
  ['orphans.pptx', 'Shown', () => makePptx(['Shown'], 3)],
  ['master.pptx', 'On every slide', () => makePptx(['One'], 1, 'On every slide')],
  ['a.pdf', '1 / 3', () => makePdf(3)],
  ['broken.pdf', 'PDF 预览失败: 该文件为空或已损坏', () => 'no document'],
  [
    'locked.pdf',
    '该文件有密码保护',
    () => makePdf(1).toString('latin1').replace('/Root', `${LOCK}/Root`),
  ],
  ['a.doc', 'Hello World', () => '{\\rtf1 Hello\\par World}'],
  ['really.doc', '年度报告', () => makeDocx(paragraph('年度报告'))],
  ['a.MP4', '视频加载失败或文件已失效', () => 'no film'],
  ['sound.mp4', '这里只播放声音', () => makeSound()],
  ['a.zip', 'ZIP · 3 B', () => 'PK.'],
  ['gbk.csv', '色彩构成', () => sample('recorded/gbk.csv')],
  ['really-csv.xls', '色彩构成', () => sample('recorded/gbk.csv')],
  ['long.docx', 'The end', () => makeDocx(paragraph('x').repeat(9_000) + paragraph('The end'))],
  ['shapes.docx', '形状里的文字', () => sample('office/notes.docx')],
  ['oval.docx', 'In a group', () => makeDocx(OVAL_IN_A_GROUP)],
  ['form.docx', 'Name Ann Lee', () => makeDocx(FORM)],
  ['guide.docx', '明 míng', () => makeDocx(GUIDE)],
  ['formula.docx', 'e sub sup', () => makeDocx(FORMULA_OF_3)],
  ['formula.xlsx', '=SUM(B1:B1)', () => makeXlsx({ A: [[1]] }, FORMULA)],
  ['last.xlsx', 'A XFD', () => makeXlsx({ A: [[1]] }, LAST_CELL)],
  ['endless.docx', '该文件内容过多', () => makeDocx(paragraph('x').repeat(700_000))],
  ['broken.docx', '可能为空、过大、已损坏或有密码保护', () => 'PK.'],
  ['empty.png', '可能为空', () => ''],
  ['film.ts', '该文件的内容不是文本', () => 'G@\x11\0B\xf0%\0'.repeat(99)],
])('%s shows "%s"', async (name, text, make) => {
  await open(name, await make())
  await see(text)
})

test('a web page runs in a frame of its own, with what lies beside it', async () => {
  files['site/style.css'] = 'h1 { color: rgb(1, 2, 3) }'
  await open(
    'site/index.html',
    '<link rel="stylesheet" href="style.css"><h1>Page</h1><script>document.title = "ran"</script>',
  )
  const handle = await stage.page.waitForSelector('.task-space__preview-frame')
  const frame = (await handle!.contentFrame())!
  await frame.waitForFunction('document.title === "ran"')
  const colour = () => frame.$eval('h1', (heading) => getComputedStyle(heading).color)
  await expect.poll(colour).toBe('rgb(1, 2, 3)')
  await expect(frame.evaluate(() => parent.document.title)).rejects.toThrow()
})

test('a Markdown file shows its pictures, formulas and diagrams', async () => {
  files['docs/img/a b.png'] = ICON
  await open(
    'docs/notes.md',
    '![](img/a%20b.png) $x^2$\n\n```mermaid\ngraph LR\nA[Start]-->B\n```\n\n```js\nlet a = 1\n```',
  )
  const { page } = stage
  await page.waitForFunction('document.querySelector(".markdown img")?.naturalWidth > 0')
  await page.waitForSelector('.markdown mjx-container')
  await page.waitForSelector('.markdown .hljs-keyword')
  const words = () =>
    page.$eval('.chat-md__mermaid-drawing', ({ shadowRoot }) => shadowRoot!.textContent)
  await expect.poll(words).toContain('Start')
})

test.each([
  ['bare.svg', '<svg width="40" height="20"><rect width="9" height="9"/></svg>'],
  [
    'cut.svg',
    '\n<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg" width="40"><g>&nbsp;',
  ],
])('a drawing that is no picture yet shows: %s', async (name, markup) => {
  await open(name, markup)
  await stage.page.waitForFunction(
    (alt) =>
      document.querySelector<HTMLImageElement>(`.task-space__preview-image[alt="${alt}"]`)
        ?.naturalWidth === 40,
    {},
    name,
  )
})

test('a long Markdown file is formatted to its end', async () => {
  await open('long.md', `${'## Part\n\nSome **text**.\n\n'.repeat(14_000)}# The end`)
  await stage.page.waitForSelector('.markdown h1')
})

test('nothing in a file presses a button, runs a script, or covers the window', async () => {
  await open(
    'bad.md',
    '<button class="trap" data-action="download" data-path="x">x</button>' +
      '<div id="app" style="position:fixed;inset:0;z-index:99999">over</div>' +
      '<img src="nowhere.png" onerror="document.title=\'hacked\'">' +
      '\n\n[a](javascript:document.title="hacked")',
  )
  const { page } = stage
  await page.waitForSelector('.trap')
  await page.$eval('.trap', (button) => (button as HTMLElement).click())
  expect(await acts()).toEqual([])
  const top = await page.evaluate(
    () => document.elementFromPoint(innerWidth - 20, 20)?.closest('[data-action]')?.outerHTML,
  )
  expect(top).toContain('data-action="download"')
  expect(await page.$$eval('#app', (elements) => elements.length)).toBe(1)
  expect(await page.title()).not.toBe('hacked')
})

test('links lead to their heading, to other files or out of the program, never the window away', async () => {
  const { page } = stage
  await open(
    'links.md',
    `[down](#the-End!) [web](HTTPS://e.x/a) [file](other.md)\n\n${'line\n\n'.repeat(80)}# The end`,
  )
  const follow = (text: string) =>
    page.evaluate(
      (wanted) =>
        [...document.querySelectorAll<HTMLElement>('.markdown a')]
          .find((link) => link.textContent === wanted)!
          .click(),
      text,
    )
  await page.waitForSelector('.markdown a')
  const address = page.url()
  for (const text of ['down', 'web', 'file']) await follow(text)
  await expect.poll(acts).toEqual(['outside HTTPS://e.x/a', 'open other.md'])
  const scrolled = () => page.$eval('.task-space__preview-body', (body) => body.scrollTop)
  await expect.poll(scrolled).toBeGreaterThan(500)
  expect(page.url()).toBe(address)
  await open('web.docx', await makeDocx(paragraph('Text')))
  await see('a link')
  await page.evaluate(() =>
    document
      .querySelector('.task-space__document')!
      .shadowRoot!.querySelector<HTMLElement>('a[href]')!
      .click(),
  )
  await expect.poll(acts).toEqual(['outside https://example.com/'])
})

test('a link in a document leads nowhere that runs', async () => {
  await open('bad.docx', await makeDocx(paragraph('Text'), 'javascript:alert(1)'))
  await see('a link')
  const links = await stage.page.evaluate(() =>
    Array.from(
      document.querySelector('.task-space__document')!.shadowRoot!.querySelectorAll('a'),
      (link) => link.getAttribute('href'),
    ),
  )
  expect(links).toEqual([null])
})

test('a page opens other files, but the browser only within a click', async () => {
  const message = (fields: string) => `parent.postMessage({ type: "task-space:${fields} }, "*")`
  files['site/asks.html'] =
    `<script>${message('open-external", url: "http://e.x"')}; ${message('navigate", path: "b.md?x#y"')}</script>`
  const seen = await stage.page.evaluate(async () => {
    const { acts: list, show } = window.previews
    // Uses up the click that the test itself counts as.
    window.open('about:blank')?.close()
    window.open = () => (list.push('browser'), null)
    list.length = 0
    await show('site/asks.html')
    while (!list.includes('open site/b.md')) await new Promise((resolve) => setTimeout(resolve, 20))
    return list
  })
  expect(seen).toEqual(['open site/b.md'])
})

test('only pages near the view are painted, and zooming keeps the place', async () => {
  const { page } = stage
  await open('long.pdf', makePdf(60))
  await see('1 / 60')
  const painted = () =>
    page.$$eval(
      '.task-space__pdf-page',
      (pages) => pages.filter((canvas) => (canvas as HTMLCanvasElement).width > 0).length,
    )
  await expect.poll(painted).toBeGreaterThan(1)
  expect(await painted()).toBeLessThan(8)
  for (let step = 0; step < 9; step++) await page.click('[title="放大"]')
  await page.click('[title="下一页"]')
  await see('2 / 60')
  await see('300%')
})

test('a page that was saved as a document shows, and runs nothing', async () => {
  const { page } = stage
  await open('page.doc', '<html><h1>计划</h1><script>top.document.title = "hacked"</script></html>')
  const handle = await page.waitForSelector('.task-space__preview-frame')
  const frame = (await handle!.contentFrame())!
  await frame.waitForSelector('h1')
  expect(await page.title()).not.toBe('hacked')
})

test('a section of a document begins a page unless it goes on below, and every page has its number', async () => {
  const section = (content: string) =>
    `<w:p><w:pPr><w:sectPr>${content}<w:pgSz w:w="11906" w:h="16838"/></w:sectPr></w:pPr></w:p>`
  const body = [
    paragraph('One') + section('<w:footerReference w:type="default" r:id="rId9"/>'),
    paragraph('Two') + section(''),
    paragraph('Below') +
      section('<w:type w:val="continuous"/><w:footerReference w:type="default" r:id="rIdOfNone"/>'),
  ]
  const file = await JSZip.loadAsync(await makeDocx(body.join('')))
  const field = (code: string, saved = '') =>
    '<w:r><w:fldChar w:fldCharType="begin"/></w:r>' +
    `<w:r><w:instrText> ${code} </w:instrText><w:fldChar w:fldCharType="separate"/></w:r>` +
    `${saved}<w:r><w:fldChar w:fldCharType="end"/></w:r>`
  file.file(
    'word/footer1.xml',
    '<w:ftr xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:p><w:r><w:t>Page</w:t></w:r>' +
      `${field('PAGE', '<w:r><w:t>1</w:t></w:r>')}<w:r><w:t>/</w:t></w:r>${field('NUMPAGES')}</w:p></w:ftr>`,
  )
  await relate(file, 'rId9', 'footer', 'footer1.xml')
  await open('sections.docx', await file.generateAsync({ type: 'nodebuffer' }))
  await see('Below')
  const pages = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__document')!
    return Array.from(shadowRoot!.querySelectorAll('section'), (page) => page.textContent)
  })
  expect(pages).toEqual(['OnePage1/3', 'TwoBelowPage2/3', 'a link'])
})

test('a document has the letters of its usual style, lines that stand apart, and the colours of its tables', async () => {
  const spaced = '<w:pPr><w:spacing w:line="240"/></w:pPr>'
  const small = '<w:p><w:r><w:rPr><w:rStyle w:val="Small"/></w:rPr><w:t>Ann</w:t></w:r></w:p>'
  const look = '<w:tblPr><w:tblStyle w:val="Grades"/><w:tblLook w:firstRow="1"/></w:tblPr>'
  const rows = [paragraph('Name'), small].map((text) => `<w:tr>${cell(text)}</w:tr>`).join('')
  const body = paragraph('One').replace('<w:p>', `$&${spaced}`) + `<w:tbl>${look}${rows}</w:tbl>`
  const file = await JSZip.loadAsync(await makeDocx(body))
  const colour = (part: string, fill: string) =>
    `<w:tblStylePr w:type="${part}"><w:tcPr><w:shd w:val="clear" w:fill="${fill}"/></w:tcPr></w:tblStylePr>`
  file.file(
    'word/styles.xml',
    '<w:styles xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">' +
      '<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="22"/></w:rPr></w:rPrDefault></w:docDefaults>' +
      '<w:style w:type="paragraph" w:default="1" w:styleId="a"><w:rPr><w:sz w:val="36"/></w:rPr></w:style>' +
      '<w:style w:type="character" w:styleId="Small"><w:rPr><w:sz w:val="18"/></w:rPr></w:style>' +
      `<w:style w:type="table" w:styleId="Grades">${colour('firstRow', '4F81BD')}` +
      `${colour('firstCol', 'FF0000')}</w:style></w:styles>`,
  )
  await relate(file, 'rId9', 'styles', 'styles.xml')
  await open('grades.docx', await file.generateAsync({ type: 'nodebuffer' }))
  await see('Ann')
  const seen = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__document')!
    const stylesOf = (selector: string) =>
      Array.from(shadowRoot!.querySelectorAll(selector), (one) => getComputedStyle(one))
    const [{ lineHeight, fontSize }] = stylesOf('article p') as [CSSStyleDeclaration]
    return {
      colours: stylesOf('td').map(({ backgroundColor }) => backgroundColor),
      sizes: stylesOf('article span').map((one) => one.fontSize),
      isApart: parseFloat(lineHeight) > 1.1 * parseFloat(fontSize),
    }
  })
  const colours = ['rgb(79, 129, 189)', 'rgba(0, 0, 0, 0)']
  expect(seen).toEqual({ colours, sizes: ['16px', '16px', '12px', '24px'], isApart: true })
})

test('a chart of a document is drawn where it stands', async () => {
  const { page } = stage
  const chart =
    '<w:drawing xmlns:wp="wp"><wp:inline><wp:extent cx="3600000" cy="1800000"/>' +
    '<a:graphic xmlns:a="a"><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart">' +
    '<c:chart xmlns:c="c" r:id="rId9"/></a:graphicData></a:graphic></wp:inline></w:drawing>'
  const values = ['cat', 'val'].map(
    (name) => `<c:${name}><c:numLit><c:pt idx="0"><c:v>7</c:v></c:pt></c:numLit></c:${name}>`,
  )
  const file = await JSZip.loadAsync(await makeDocx(`<w:p><w:r>${chart}</w:r></w:p>`))
  file.file(
    'word/charts/chart1.xml',
    '<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart><c:plotArea>' +
      `<c:barChart><c:ser>${values.join('')}</c:ser></c:barChart></c:plotArea></c:chart></c:chartSpace>`,
  )
  await relate(file, 'rId9', 'chart', 'charts/chart1.xml')
  await open('chart.docx', await file.generateAsync({ type: 'nodebuffer' }))
  await page.waitForFunction(() => {
    const { shadowRoot } = document.querySelector('.task-space__document') ?? {}
    return shadowRoot?.querySelector('.graphic canvas')?.clientWidth === 378
  })
})

test('a shape in the margin stays there, however its line is aligned', async () => {
  const shape =
    '<w:drawing xmlns:wp="wp" xmlns:wps="wps"><wp:anchor><wp:positionH><wp:posOffset>-635000</wp:posOffset></wp:positionH>' +
    `<wp:extent cx="508000" cy="508000"/><wp:wrapNone/><wps:wsp><w:txbxContent>${paragraph('Logo')}</w:txbxContent></wps:wsp></wp:anchor></w:drawing>`
  const line = `<w:p><w:pPr><w:jc w:val="right"/></w:pPr><w:r>${shape}</w:r><w:r><w:t>Address</w:t></w:r></w:p>`
  await open('letter.docx', await makeDocx(line))
  await see('Logo')
  const isInMargin = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__document')!
    const edgeOf = (selector: string) =>
      shadowRoot!.querySelector(selector)!.getBoundingClientRect().left
    return edgeOf('section') < edgeOf('svg') && edgeOf('svg') < edgeOf('article')
  })
  expect(isInMargin).toBe(true)
})

test('a document that is closed keeps nothing busy, and one in a narrow place can be enlarged', async () => {
  const { page } = stage
  const workers = () => page.workers().filter((worker) => worker.url().includes('pdf')).length
  await open('busy.pdf', makePdf(3))
  await see('1 / 3')
  const width = () => page.$eval('.task-space__pdf-page', ({ clientWidth }) => clientWidth)
  await expect.poll(width).toBe(595)
  for (let step = 0; step < 8; step++) await page.click('[title="放大"]')
  await expect.poll(width).toBe(595 * 3)
  expect(workers()).toBeGreaterThan(0)
  await open('after.txt', 'After')
  await see('After')
  await expect.poll(workers).toBe(0)
})

test('a workbook that is left while it is read keeps nothing busy', async () => {
  const readers = () => stage.page.workers().filter((worker) => worker.url().includes('sheet'))
  await open('before.txt', 'Before')
  await expect.poll(readers).toEqual([])
  const row = Array.from({ length: 60 }, (_, column) => column)
  await open('large.xlsx', await makeXlsx({ A: Array.from({ length: 30_000 }, () => row) }))
  await expect.poll(readers).toHaveLength(1)
  await open('meanwhile.txt', 'Meanwhile')
  await see('Meanwhile')
  // The browser leaves a busy one two seconds to end by itself.
  await expect.poll(readers, { timeout: 10_000 }).toEqual([])
})

test.each(['long.txt', 'long.js'])('a long line of %s is copied as it stands', async (name) => {
  const line = 'word '.repeat(4_000)
  await open(name, `${line}\nend`)
  await see('end')
  const copied = await stage.page.evaluate(() => {
    const view = document.querySelector('.task-space__preview [tabindex="0"]')!
    getSelection()!.selectAllChildren(view)
    const clipboardData = new DataTransfer()
    view.dispatchEvent(new ClipboardEvent('copy', { clipboardData, cancelable: true }))
    return clipboardData.getData('text/plain')
  })
  expect(copied).toBe(`${line}\nend`)
})
