/*
 * Checks how answers of the dialog tools become paths, how a cancelled dialog differs from a
 * missing tool, and how error text is quoted for PowerShell. Most cases use scripted commands; the
 * missing tool needs the real runner, since the error must come from a real attempt to start it.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { createDialogs } from './dialogs'
import { fakeCommands, toolFailure } from './fakeCommands'
import { systemCommands } from './run'

afterEach(() => void vi.unstubAllEnvs())

it('gives the picked paths, and none when the user cancels', async () => {
  let picked: string | undefined = '/tmp/a b.png\n/tmp/c.png\n'
  // The closure reads `picked` at each call, so setting it to undefined later turns the same
  // dialogs into cancelled ones.
  const { commands, calls } = fakeCommands(() => {
    if (picked === undefined) throw toolFailure(1)
    return picked
  })
  const dialogs = createDialogs('linux', commands)
  const filters = [{ name: 'Images', extensions: ['png', 'jpg'] }]
  const paths = await dialogs.open({ filters, properties: ['openFile', 'multiSelections'] })
  expect(paths).toEqual(['/tmp/a b.png', '/tmp/c.png'])
  expect(calls[0]![1]).toEqual(
    expect.arrayContaining(['--multiple', '--file-filter=Images | *.png *.jpg']),
  )
  picked = undefined
  expect(await dialogs.open({})).toEqual([])
  expect(await dialogs.save({})).toBeUndefined()
})

it('says so when the system has no dialogs, instead of "cancelled"', async () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'tools-'))
  // With PATH holding just an empty folder, `zenity` can't be found even where it is installed.
  vi.stubEnv('PATH', folder)
  const save = () => createDialogs('linux', systemCommands).save({})
  await expect(save()).rejects.toThrow('install zenity')
  // One that may not be run, as in a folder that may not be entered.
  writeFileSync(path.join(folder, 'zenity'), '', { mode: 0o600 })
  await expect(save()).rejects.toThrow('install zenity')
})

it('keeps the text of an error from becoming part of the script', () => {
  // `error` also writes the message to stderr; this keeps it out of the test output.
  vi.spyOn(process.stderr, 'write').mockReturnValue(true)
  const { commands, calls } = fakeCommands()
  createDialogs('win32', commands).error('CRV', "it’s '; calc; '")
  const script = Buffer.from(calls[0]![1].at(-1)!, 'base64').toString('utf16le')
  // Straight and curly quotes are both doubled, so the whole message stays one PowerShell text.
  expect(script).toContain("Show('it’’s ''; calc; ''', 'CRV'")
})
