import { expect, it, vi } from 'vitest'
import { createDialogs } from './dialogs'
import { fakeCommands, toolFailure } from './fakeCommands'

it('gives the picked paths, and none when the user cancels', async () => {
  let picked: string | undefined = '/tmp/a b.png\n/tmp/c.png\n'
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
  const { commands } = fakeCommands(() => {
    throw Object.assign(new Error('spawn zenity ENOENT'), { code: 'ENOENT' })
  })
  await expect(createDialogs('linux', commands).save({})).rejects.toThrow('zenity')
})

it('keeps the text of an error from becoming part of the script', () => {
  vi.spyOn(process.stderr, 'write').mockReturnValue(true)
  const { commands, calls } = fakeCommands()
  createDialogs('win32', commands).error('CRV', "it’s '; calc; '")
  const script = Buffer.from(calls[0]![1].at(-1)!, 'base64').toString('utf16le')
  expect(script).toContain("Show('it’’s ''; calc; ''', 'CRV'")
})
