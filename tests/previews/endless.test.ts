/*
 * Puts an endless drawing into a Markdown text, a document and a slide deck, and checks that the
 * preview shows the replacing line instead. Two more tests cover an old text box with a costly
 * filter and a slide with broken markup. The office files are made in memory and changed as zip
 * archives. A test stores its file under a name in files, opens that name in the stage page, and
 * polls until the expected text is there.
 */
import JSZip from 'jszip'
import { beforeAll, expect, test } from 'vitest'
import { makeDocx } from '../../agent/practice/samples/office/makeDocx'
import { makePptx } from '../../agent/practice/samples/office/makePptx'
import { endlessDrawings } from '../support/endlessDrawings'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
/**
 * Handed over once before the tests, which add their entries afterwards. They must therefore go
 * into this same object, not into a new one.
 */
const files: Files = {}

beforeAll(async () => {
  await serveFiles(stage.page, files)
  await stage.page.evaluate(() => window.previews.setLocale('zh-CN'))
})

/**
 * With void the call returns at once instead of waiting for the preview, so see has to follow.
 */
const open = (name: string) => stage.page.evaluate((path) => void window.previews.show(path), name)
const see = (text: string) => expect.poll(() => readPreview(stage.page)).toContain(text)

const drawing = endlessDrawings('width="600" height="400"')[0]![1]

/**
 * Declares its own namespace, so it fits into a document as well as into a slide.
 */
const SHAPE =
  '<a:xfrm xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:off x="0" y="0"/><a:ext cx="914400" cy="914400"/></a:xfrm>'
/**
 * The names wp, a and pic are declared here, while w and r come from the document around it. rId9
 * is the link that addDrawing adds.
 */
const PARAGRAPH = `<w:p><w:r><w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"><wp:extent cx="914400" cy="914400"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData><pic:pic xmlns:pic="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:blipFill><a:blip r:embed="rId9"/></pic:blipFill><pic:spPr>${SHAPE}</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`
const SLIDE_PICTURE = `<p:pic><p:nvPicPr><p:cNvPr id="9" name=""/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="rId9"/><a:stretch><a:fillRect/></a:stretch></p:blipFill><p:spPr>${SHAPE}<a:prstGeom prst="rect"/></p:spPr></p:pic>`

/** An office file with the drawing, which one of its parts shows at a certain place. */
async function addDrawing(file: Buffer, part: string, place: string, shown: string) {
  const office = await JSZip.loadAsync(file)
  async function add(name: string, end: string, addition: string): Promise<void> {
    // The addition goes in front of the first match, and $& puts the match itself back. The
    // addition is part of a replacement pattern, so it must hold no dollar signs of its own. A
    // text that isn't found leaves the markup as it was.
    const markup = await office.file(name)!.async('string')
    office.file(name, markup.replace(end, `${addition}$&`))
  }
  const type = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/image'
  const [folder, ...names] = part.split('/')
  // Links count from the folder of the part: ppt/slides/slide1.xml needs ../media/image1.svg,
  // while word/document.xml needs no step up.
  const target = `${'../'.repeat(names.length - 1)}media/image1.svg`
  const link = `<Relationship Id="rId9" Type="${type}" Target="${target}"/>`
  // The links of a part stand beside it: word/document.xml has them in
  // word/_rels/document.xml.rels.
  await add(part.replace(/[^/]*$/, '_rels/$&.rels'), '</Relationships>', link)
  // An office file has to declare a content type for each kind of part it holds, here by the
  // ending.
  const kind = '<Default Extension="svg" ContentType="image/svg+xml"/>'
  await add('[Content_Types].xml', '</Types>', kind)
  await add(part, place, shown)
  office.file(`${folder}/media/image1.svg`, drawing)
  return office.generateAsync({ type: 'nodebuffer' })
}

/** Pictures of a file, also where they stand in a root of their own. */
const widths = () =>
  stage.page.evaluate(() => {
    const pane = document.querySelector('.task-space__preview')!
    // querySelectorAll doesn't look into shadow roots, so those of the elements in the pane are
    // searched separately. Elements without one add nothing.
    const roots = [pane, ...[...pane.querySelectorAll('*')].flatMap((one) => one.shadowRoot ?? [])]
    const pictures = roots.flatMap((root) => [...root.querySelectorAll('img')])
    return pictures.map((picture) => picture.naturalWidth)
  })

test.each<[string, () => Promise<string | Buffer>]>([
  ['text.md', async () => `Before ![](data:image/svg+xml;base64,${btoa(drawing)})`],
  [
    'text.docx',
    async () => addDrawing(await makeDocx(''), 'word/document.xml', '<w:sectPr>', PARAGRAPH),
  ],
  [
    'deck.pptx',
    async () =>
      addDrawing(await makePptx(['One']), 'ppt/slides/slide1.xml', '</p:spTree>', SLIDE_PICTURE),
  ],
])('a drawing without end shows as a line in %s', async (name, make) => {
  files[name] = await make()
  await open(name)
  // The name tells that the preview has changed to this file, so pictures of the previous one
  // aren't counted.
  await see(name)
  // Exactly one picture, and 480 wide where the drawing itself says 600: it has been replaced, not
  // just left out.
  await expect.poll(widths).toEqual([480])
  await stage.page.screenshot()
})

test('a text box of an older document keeps its looks, and nothing that takes long to paint', async () => {
  const style =
    'position: absolute; width: 90pt; height: 40pt; background: #ff0000; filter: blur(9px)'
  files['old.docx'] = await makeDocx(
    `<w:p><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:shape style="${style}"><v:textbox><w:txbxContent><w:p><w:r><w:t>In a box</w:t></w:r></w:p></w:txbxContent></v:textbox></v:shape></w:pict></w:r></w:p>`,
  )
  await open('old.docx')
  await see('In a box')
  const looks = await stage.page.evaluate(() => {
    // The document is drawn in a shadow root, so its shape can only be reached from there.
    const { shadowRoot } = document.querySelector('.task-space__document')!
    const { position, backgroundColor, filter } = getComputedStyle(
      shadowRoot!.querySelector('svg')!,
    )
    return { position, backgroundColor, filter }
  })
  // Position and colour of the old shape carry over to the svg, the blur does not.
  expect(looks).toEqual({
    position: 'absolute',
    backgroundColor: 'rgb(255, 0, 0)',
    filter: 'none',
  })
})

test('a slide whose markup is broken holds nothing up', async () => {
  const deck = await JSZip.loadAsync(await makePptx(['One', 'Two']))
  // A tag that is never finished makes this slide unreadable as XML. The first slide has to appear
  // all the same.
  deck.file('ppt/slides/slide2.xml', '<p:sld><a b</p:sld>')
  files['broken.pptx'] = await deck.generateAsync({ type: 'nodebuffer' })
  await open('broken.pptx')
  await see('One')
})
