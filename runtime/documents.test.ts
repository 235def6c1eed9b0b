/*
 * Writes documents into the session's working folder and asks the agent to read them, then looks
 * for known words in its answer. The samples cover current and old office formats and PDF, and the
 * second test takes documents that can't be read. Both tests use one session, so each answer must
 * be cut out of the growing stream.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { makeSamples } from '../agent/practice/samples'
import { pack } from '../agent/practice/samples/office/openXml'
import { buildRuntime } from './testing/runtimeChild'

const { cwd, session } = await (await buildRuntime()).open()

async function read(name: string, content: string | Buffer): Promise<string> {
  writeFileSync(path.join(cwd, name), content)
  // The stream keeps the answers of earlier reads, so only what comes after this length belongs to
  // the new one.
  const before = session.streamed().length
  await session.say(`Read ${name}`)
  return session.streamed().slice(before)
}

test('the agent reads documents', async () => {
  const samples = await makeSamples()
  expect(await read('report.docx', samples['report.docx']!)).toContain('三天里来了 358 位读者')
  expect(await read('budget.xlsx', samples['budget.xlsx']!)).toContain('2: 海报 | 20 | 12.5')
  expect(await read('slides.pptx', samples['slides.pptx']!)).toContain('图书馆开放日')
  expect(await read('letter.doc', samples['letter.doc']!)).toContain('亲爱的读者')
  // HTML under the name of a Word file must be read by its content.
  expect(await read('page.doc', '<h1>Hello</h1>')).toContain('Hello')
  // [^]* also runs across line breaks, so the word may stand anywhere after the mark of page 3.
  expect(await read('brochure.pdf', samples['brochure.pdf']!)).toMatch(/Page 3[^]*设计/)
})

test('of a document that can’t be read the agent learns why, and goes on', async () => {
  // 150 million equal letters pack into a small file, so the limit has to look at the unpacked
  // size.
  const bomb = await pack({ 'word/document.xml': 'a'.repeat(150_000_000) })
  expect(await read('bomb.docx', bomb)).toContain('too large')
  expect(await read('broken.pdf', 'no document')).toContain('did not work')
  // 2000 hex digits make 1000 bytes: the signature of old office files and then zeros.
  const oldSlides = Buffer.from('d0cf11e0a1b11ae1'.padEnd(2000, '0'), 'hex')
  expect(await read('talk.ppt', oldSlides)).toContain('save it as .pptx')
  await session.say('Read missing.docx')
  expect(session.streamed()).toContain('No such file: missing.docx')
  // After all the failures the same session must still read an ordinary file.
  expect(await read('a.md', 'still here')).toContain('still here')
})
