/*
 * Runs the clipboard reader against scripted tools: bytes must survive the base64 trip on macOS
 * and Windows, and a tool that fails must read as an empty buffer.
 */
import { expect, it } from 'vitest'
import { createClipboard } from './clipboard'
import { fakeCommands, toolFailure } from './fakeCommands'

it('reads formats as the bytes that they are, through the tools of each system', async () => {
  const bytes = Buffer.from([0, 200, 10, 13])
  const { commands, calls } = fakeCommands(() => bytes.toString('base64'))
  for (const platform of ['darwin', 'win32'] as const)
    expect(await createClipboard(platform, commands).read('public.file-url')).toEqual(bytes)
  // macOS gets the format as the last argument, Windows on standard input, the third item of a
  // recorded call.
  expect(calls[0]![1].at(-1)).toBe('public.file-url')
  expect(calls[1]![2]).toBe('public.file-url')
})

it('counts what the tools refuse as an empty clipboard', async () => {
  const { commands } = fakeCommands(() => {
    throw toolFailure(1)
  })
  expect(await createClipboard('linux', commands).read('text/uri-list')).toHaveLength(0)
})
