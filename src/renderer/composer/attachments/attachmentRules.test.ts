/*
 * Checks which files the composer accepts, at what size an SVG is drawn and under what name a file
 * is stored.
 */
import { expect, test } from 'vitest'
import { ensureFileExt } from './fileNames'
import { MAX_ATTACHMENT_SIZE, MAX_IMAGE_SIZE, precheckAttachment } from './normalizeAttachment'
import { fitSize, parseSvgSize } from './svgSize'

/**
 * Only these three fields exist, so the check has to decide without reading any content.
 */
const fileOf = (name: string, type = '', size = 1) => ({ name, type, size }) as File

test.each<[string, File, refusal: string | undefined]>([
  ['a picture of the greatest size', fileOf('a.png', 'image/png', MAX_IMAGE_SIZE), undefined],
  [
    'one byte more',
    fileOf('a.png', 'image/png', MAX_IMAGE_SIZE + 1),
    '「a.png」超过 10MB，无法添加',
  ],
  ['a long film', fileOf('a.mp4', '', MAX_ATTACHMENT_SIZE + 1), '「a.mp4」超过 50MB，无法添加'],
  ['nothing at all', fileOf('a.png', 'image/png', 0), '「a.png」是空文件'],
  ['an upper-case name', fileOf('Report.final.DOCX'), undefined],
  [
    'an old document',
    fileOf('a.doc'),
    '暂不支持旧版 .doc 格式，请用 Office 打开后另存为 .docx 再上传',
  ],
  ['a paste without extension', fileOf('image', 'image/png'), undefined],
])('%s is refused with "%s"', (_name, file, refusal) =>
  expect(precheckAttachment(file)).toBe(refusal),
)

// Each name is tried twice: refused by default, accepted for a local task.
test.each(['photo.webp', 'data.csv', '.env', 'old.doc', 'Makefile'])(
  'only a task on this machine takes %s',
  (name) => {
    expect(precheckAttachment(fileOf(name))).toBeDefined()
    expect(precheckAttachment(fileOf(name), { localTask: true })).toBeUndefined()
  },
)

// The first drawing takes its width from the attribute and its height from the viewBox; 100 by 150
// is then enlarged until the longer side is 512, which makes the width 341. The second shrinks
// from 4000 to 2048, and its stroke-width is not mistaken for a width.
test.each([
  ['<svg width="100" viewBox="0 0 300 150">', { width: 341, height: 512 }],
  [`<svg stroke-width="3" width='4000px' height="1000">`, { width: 2048, height: 512 }],
  ['<svg viewBox="0,0 800 600"><rect width="1"/>', { width: 800, height: 600 }],
])('%s is drawn at %o', (svg, size) => expect(fitSize(parseSvgSize(svg)!)).toEqual(size))

test.each(['<svg width="50%" height="50%">', '<html>'])('%s names no size', (svg) =>
  expect(parseSvgSize(svg)).toBeUndefined(),
)

// An unknown image type falls back to png, and "tar-gz" does not count as an extension, so bin is
// added.
test.each([
  ['report.pdf', '', false, 'report.pdf'],
  ['', 'image/jpeg; q=1', true, 'attachment.jpg'],
  ['scan', 'image/x-raw', true, 'scan.png'],
  ['archive.tar-gz', '', false, 'archive.tar-gz.bin'],
])('"%s" of type "%s" (an image: %s) is stored as %s', (name, type, isImage, expected) =>
  expect(ensureFileExt(name, type, isImage)).toBe(expected),
)
