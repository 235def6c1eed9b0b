/*
 * Tests previews of single files and of presentations in a fresh home folder. Plain files are
 * written at the start; presentations are packed by `pack` as real zip packages from hand-written
 * XML, holding just the parts that a test needs. Both functions under test return their refusals
 * as values, so the tables compare results and expect no exceptions.
 */
import { createWriteStream, mkdirSync, symlinkSync, truncateSync } from 'node:fs'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { expect, test } from 'vitest'
import { ZipFile } from 'yazl'
import { startInFreshHome } from '../../../../shell/fakeHome'

const { at, write } = await startInFreshHome({
  'Corvale/tasks/a/report.md': '# Report',
  'Corvale/tasks/a/folder.png/c.md': '',
  'Corvale/tasks/a/sub/b.PNG': 'png',
  'Corvale/tasks/a/data.bin': '0123456789',
  'Corvale/tasks/a/LICENSE': 'free',
  'Corvale/tasks/a/empty.xyz': '',
  'Corvale/tasks/a/nul.xyz': 'a\0b',
  'Corvale/tasks/a/broken.pptx': 'no package',
  'Corvale/tasks/a/deck.ppt': '',
  'Corvale/tasks/ab/x.md': 'other',
  '.spindrel/plans/plan.md': 'plan',
  'secret.pptx': 'secret',
})
const folder = at('Corvale/tasks/a')
for (const [name, size] of [
  ['film.mp4', 60],
  ['large.xyz', 0.75],
  ['large.zip', 101],
] as const) {
  write(`Corvale/tasks/a/${name}`, '')
  truncateSync(path.join(folder, name), size * 1024 * 1024)
}
// Lies in the task's folder by name, but leads out of it.
symlinkSync(at('secret.pptx'), path.join(folder, 'link.pptx'))
/**
 * Imported only now, because static imports would run before the fresh home is set up.
 */
const { readTaskFile } = await import('./readTaskFile')
const { previewPptx } = await import('./pptx/previewPptx')

const url = (mime: string, text: string) =>
  `data:${mime};base64,${Buffer.from(text).toString('base64')}`

// A slash before a bare name is tolerated, but "/sub/b.PNG" is taken as a path outside. The folder
// "ab" begins with the name of the task's folder "a", so a plain comparison of prefixes would let
// "../ab/x.md" in. "folder.png" is a folder, and its name must not make it a picture.
test.each([
  ['report.md', { type: 'text', content: '# Report', ext: '.md', size: 8 }],
  ['/report.md', { type: 'text', content: '# Report' }],
  ['sub\\b.PNG', { type: 'image', mime: 'image/png', dataUrl: url('image/png', 'png'), size: 3 }],
  ['data.bin', { type: 'binary', name: 'data.bin', ext: '.bin', dataUrl: /^data:application/ }],
  ['LICENSE', { type: 'text', content: 'free', ext: '' }],
  ['empty.xyz', { type: 'text', content: '' }],
  ['nul.xyz', { type: 'binary', dataUrl: url('application/octet-stream', 'a\0b') }],
  ['large.xyz', { type: 'binary', dataUrl: /^data:application\/octet-stream/ }],
  ['film.mp4', { type: 'binary', error: '文件过大（>50MB），无法预览' }],
  ['large.zip', { type: 'binary', error: '文件过大（>100MB），无法预览或下载' }],
  ['none.md', { error: '文件不存在' }],
  ['folder.png', { error: '文件不存在' }],
  ['../ab/x.md', { error: '非法路径' }],
  ['link.pptx', { error: '非法路径' }],
  ['/sub/b.PNG', { error: '非法路径' }],
  [at('.spindrel/plans/plan.md'), { type: 'text', content: 'plan' }],
])('the page sees %j as it can be shown', async (name, preview) => {
  // Patterns become matchers, as long data URLs are compared by their beginning only.
  const expected = Object.entries(preview).map(([key, value]) => [
    key,
    value instanceof RegExp ? expect.stringMatching(value) : value,
  ])
  expect(await readTaskFile(folder, name)).toMatchObject(Object.fromEntries(expected))
})

async function pack(name: string, parts: Record<string, string | Buffer>): Promise<void> {
  const zip = new ZipFile()
  for (const [part, content] of Object.entries(parts)) zip.addBuffer(Buffer.from(content), part)
  zip.end()
  mkdirSync(folder, { recursive: true })
  // Waits until the package is fully on disk, so that a test can open it at once.
  await pipeline(zip.outputStream, createWriteStream(path.join(folder, name)))
}

/**
 * The empty `a:pPr` begins like `a:p` and must not be taken for a paragraph.
 */
const paragraph = (...runs: string[]) =>
  `<a:p><a:pPr/>${runs.map((run) => `<a:r><a:t>${run}</a:t></a:r>`).join('')}</a:p>`
const relation = (id: string, target: string) =>
  `<Relationship Id="${id}" Type="t" Target="${target}"/>`

test('a presentation is told slide by slide, in their order', async () => {
  // Without a list of slides, the numbers in the names decide, so slide 10 comes after slide 2.
  // Slide 2 is empty and is left out, yet it counts, which makes "Last" number 3. "&amp;lt;" must
  // be decoded once, to "&lt;", and not on to "<". Of the three picture references two are the
  // same and one points to the web, which leaves a single image.
  await pack('deck.PPTX', {
    'ppt/slides/slide10.xml': paragraph('Last'),
    'ppt/slides/slide2.xml': '',
    'ppt/slides/slide1.xml': `<a:tabLst/><a:p/>${paragraph('A &amp;lt;', ' B')}${paragraph(' ')}
      ${paragraph('point')}<a:blip r:embed="r1"/><a:blip r:embed="r1"/><a:blip r:link="r3"/>`,
    'ppt/slides/_rels/slide1.xml.rels':
      relation('r1', '../media/a.png') +
      relation('r2', '/ppt/notesSlides/n.xml') +
      relation('r3', 'https://a.test/b.png'),
    'ppt/media/a.png': 'png',
    'ppt/notesSlides/n.xml': paragraph('say') + paragraph('this'),
    'docProps/thumbnail.jpeg': 'small',
  })
  expect(await previewPptx(folder, 'deck.PPTX')).toMatchObject({
    success: true,
    name: 'deck.PPTX',
    thumbnail: url('image/jpeg', 'small'),
    fileDataUrl: expect.stringContaining('presentationml.presentation;base64,UEsD'),
    slides: [
      {
        index: 1,
        title: 'A &lt; B',
        bullets: ['point'],
        images: [{ mime: 'image/png', dataUrl: url('image/png', 'png'), name: 'a.png' }],
        notes: 'say\nthis',
      },
      { index: 3, title: 'Last', bullets: [], images: [], notes: '' },
    ],
  })
})

test('slides come in the order in which they are shown, without those that were deleted', async () => {
  // The `id` is the same for each slide, so only `r:id` can tell them apart.
  const slide = (id: string) => `<p:sldId id="256" r:id="${id}"/>`
  // The list names the third slide before the first. The second is still in the package but not in
  // the list, as after a deletion.
  await pack('moved.pptx', {
    'ppt/presentation.xml': `<p:sldIdLst>${slide('r3')}${slide('r1')}</p:sldIdLst>`,
    'ppt/_rels/presentation.xml.rels':
      relation('r1', 'slides/slide1.xml') + relation('r3', '/ppt/slides/slide3.xml'),
    'ppt/slides/slide1.xml': paragraph('One'),
    'ppt/slides/slide2.xml': paragraph('Deleted'),
    'ppt/slides/slide3.xml': paragraph('Three'),
  })
  const preview = await previewPptx(folder, 'moved.pptx')
  expect(preview.success && preview.slides.map(({ title }) => title)).toEqual(['Three', 'One'])
})

test('pictures come until they are too many or too large together', async () => {
  // Different ids for one small picture: they aren't merged as repeats, so 250 of them run into
  // the limit of 200.
  const ids = Array.from({ length: 250 }, (_, index) => `r${index}`)
  const large = Buffer.alloc(30 * 1024 * 1024)
  await pack('pictures.pptx', {
    'ppt/slides/slide1.xml': `${paragraph('a')}<a:blip r:embed="large"/>`,
    'ppt/slides/_rels/slide1.xml.rels': relation('large', '../media/large.png'),
    'ppt/slides/slide2.xml': paragraph('b') + ids.map((id) => `<x r:embed="${id}"/>`).join(''),
    'ppt/slides/_rels/slide2.xml.rels': ids.map((id) => relation(id, '../media/a.png')).join(''),
    'ppt/media/large.png': large,
    'ppt/media/a.png': 'png',
  })
  const preview = await previewPptx(folder, 'pictures.pptx')
  // The 30 MiB picture costs 42 MiB as text and is left out, but it uses up nothing, so the second
  // slide still gets all 200.
  expect(preview.success && preview.slides.map(({ images }) => images.length)).toEqual([0, 200])
})

test('a package that would fill the memory is refused', async () => {
  // Spaces pack so well that the file stays far below the limit on package size; the refusal has
  // to come while its parts are read.
  await pack('bomb.pptx', { 'ppt/slides/slide1.xml': Buffer.alloc(50 * 1024 * 1024, ' ') })
  expect(await previewPptx(folder, 'bomb.pptx')).toMatchObject({
    error: expect.stringMatching(/^解析 pptx 失败/),
  })
})

// Place is judged first, then existence, then extension: "../ab/x.pptx" doesn't exist but is
// called illegal, and "deck.ppt" exists, so it gets as far as the message about the format.
test.each([
  ['../ab/x.pptx', '非法路径'],
  ['link.pptx', '非法路径'],
  [at('.spindrel/plans/plan.md'), '非法路径'],
  ['none.pptx', '文件不存在'],
  ['deck.ppt', '仅支持 .pptx 格式'],
  ['broken.pptx', /^解析 pptx 失败: ./],
])('no presentation is shown of %j', async (name, error) => {
  const preview = await previewPptx(folder, name)
  expect(preview).toEqual({ success: false, error: expect.stringMatching(error) })
})
