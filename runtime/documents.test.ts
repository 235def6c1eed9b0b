import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { makeSamples } from '../agent/practice/samples'
import { pack } from '../agent/practice/samples/office/openXml'
import { buildRuntime } from './testing/runtimeChild'

const { cwd, session } = await (await buildRuntime()).open()

async function read(name: string, content: string | Buffer): Promise<string> {
  writeFileSync(path.join(cwd, name), content)
  const before = session.streamed().length
  await session.say(`Read ${name}`)
  return session.streamed().slice(before)
}

test('the agent reads documents', async () => {
  const samples = await makeSamples()
  expect(await read('report.docx', samples['report.docx']!)).toContain('三天里来了 358 位读者')
  expect(await read('budget.xlsx', samples['budget.xlsx']!)).toContain('2: 海报 | 20 | 12.5')
  expect(await read('slides.pptx', samples['slides.pptx']!)).toContain('图书馆开放日')
  expect(await read('brochure.pdf', samples['brochure.pdf']!)).toMatch(/Page 3[^]*设计/)
})

test('a document that would fill the memory is refused, and the agent goes on', async () => {
  const bomb = await pack({ 'word/document.xml': 'a'.repeat(150_000_000) })
  expect(await read('bomb.docx', bomb)).toContain('too large')
  expect(await read('broken.pdf', 'no document')).toContain('did not work')
  await session.say('Read missing.docx')
  expect(session.streamed()).toContain('No such file: missing.docx')
  expect(await read('a.md', 'still here')).toContain('still here')
})
