/*
 * Runs conversations against a real temporary folder to check when the agent may replace a file. A
 * call goes through a session's prompt and useTool, so the versions noted by one call are there
 * for the next. Tests change files behind the agent's back with plain file functions, then compare
 * the tool's answer and the content left on disk.
 */
import { appendFileSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { Turn } from '../..'
import { sessionIn } from '../../testing/sessionIn'
import { useTool } from '../useTool'

/** A conversation whose agent uses one tool in each turn, and which can be opened again. */
function converse() {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'seen-'))
  const fileOf = (name: string) => path.join(folder, name)
  function open() {
    // The session is built once, so its agent calls whatever `act` holds at that moment; it must
    // be set before each prompt.
    let act = async (_turn: Turn): Promise<string> => ''
    let said = ''
    const session = sessionIn(folder, {
      models: [],
      async run(turn) {
        // A refusal becomes the answer, so that a test can match its words instead of catching an
        // error.
        said = await act(turn).catch((error: Error) => error.message)
        return 'end_turn'
      },
    })
    return async (tool: string, args: object) => {
      act = async (turn) => (await useTool(turn, tool, args)).text
      await session.prompt([], '')
      return said
    }
  }
  return { open, fileOf, read: (name: string) => readFileSync(fileOf(name), 'utf8') }
}

const REPORT = { file_path: 'report.md' }

test.each([
  ['write', { ...REPORT, content: 'new' }],
  ['copy', { ...REPORT, from: 'other.md' }],
])('%s replaces what others wrote only once it was read', async (tool, args) => {
  const { open, fileOf, read } = converse()
  const use = open()
  writeFileSync(fileOf('report.md'), 'of the user')
  writeFileSync(fileOf('other.md'), 'new')
  expect(await use(tool, args)).toMatch(/neither read nor written.*Read it before/)
  expect(read('report.md')).toBe('of the user')
  await use('read', REPORT)
  await use(tool, args)
  expect(read('report.md')).toBe('new')
})

test('what the user changed since stays, through an edit beside it and a restart', async () => {
  const { open, fileOf, read } = converse()
  const use = open()
  await use('write', { ...REPORT, content: 'first\n' })
  // Passes without a read, because the first write noted the version that it left behind.
  await use('write', { ...REPORT, content: 'second\n' })
  appendFileSync(fileOf('report.md'), 'of the user\n')
  await use('edit', { ...REPORT, old_string: 'second', new_string: 'third' })
  expect(read('report.md')).toBe('third\nof the user\n')
  const later = open()
  // Refused with "changed since" rather than "neither read nor written", which takes a version
  // remembered from before the restart.
  expect(await later('write', { ...REPORT, content: 'fourth' })).toMatch(/changed since/)
  await later('read', REPORT)
  const last = open()
  await last('write', { ...REPORT, content: 'fourth' })
  expect(read('report.md')).toBe('fourth')
})

test.each([
  ['film.bin', 'a\0b'],
  ['log.txt', 'x'.repeat(21 * 2 ** 20)],
  ['broken.png', '\0'],
])('an agent is sent to another name where %s cannot be read', async (name, content) => {
  const { open, fileOf } = converse()
  writeFileSync(fileOf(name), content)
  // The empty content matters for the long log: its old text is given as '' too, and equal texts
  // alone must not skip the check.
  for (const content of ['new', ''])
    expect(await open()('write', { file_path: name, content })).toMatch(
      /cannot be read, so take another name/,
    )
})
