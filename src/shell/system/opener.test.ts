/*
 * Checks which commands the opener builds on each platform, and what it does when they fail. The
 * fake runner records the calls, so nothing is really opened.
 */
import { setImmediate as settled } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { fakeCommands } from './fakeCommands'
import { createOpener } from './opener'

/**
 * In a Windows command shell the `&` would start a second command, so the link must arrive whole.
 */
const LINK = 'https://a.example/?q=1&calc.exe'

it.each([
  ['darwin', ['open', [LINK]], ['open', ['-R', '/tmp/a b.txt']]],
  [
    'win32',
    ['rundll32', ['url.dll,FileProtocolHandler', LINK]],
    ['explorer', ['/select,', '/tmp/a b.txt']],
  ],
] as const)(
  'opens links and reveals files on %s, each as one argument',
  async (platform, ...calls) => {
    const fake = fakeCommands()
    const opener = createOpener(platform, fake.commands)
    await opener.openExternal(LINK)
    // Returns no promise, but the fake records the call before it returns.
    opener.showItemInFolder('/tmp/a b.txt')
    expect(fake.calls).toEqual(calls)
  },
)

it('opens the folder where no file manager can mark the file', async () => {
  const fake = fakeCommands((command) => {
    if (command === 'dbus-send') throw new Error('no bus')
  })
  createOpener('linux', fake.commands).showItemInFolder('/tmp/ä/a.txt')
  // The fallback runs in promise callbacks, which are all done by the next `setImmediate`.
  await settled()
  // D-Bus gets an encoded file address, `xdg-open` below the plain path.
  expect(fake.calls[0]![1]).toContain('array:string:file:///tmp/%C3%A4/a.txt')
  expect(fake.calls[1]).toEqual(['xdg-open', ['/tmp/ä']])
})

it('answers with the reason when a path can not be opened', async () => {
  const { commands } = fakeCommands(() => {
    throw new Error('no application')
  })
  expect(await createOpener('linux', commands).openPath('/tmp/a')).toBe('no application')
})
