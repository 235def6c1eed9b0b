/*
 * Checks that the screen remembers its displays in a file, so that a later start can answer
 * without running tools. Three screens share that file in turn: the first fills it, the second
 * reads it, and the third notices a change.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { fakeCommands } from './fakeCommands'
import { createScreen } from './screen'

/**
 * The primary display comes second here, so the order that is expected below can't come from the
 * listing alone.
 */
const XRANDR = `Screen 0: minimum 8 x 8, current 3840 x 1080
HDMI-1 connected 1280x1024+1920+0 (normal left inverted) 376mm x 301mm
DP-1 connected primary 1920x1080+0+0 (normal left inverted) 527mm x 296mm
DP-2 disconnected (normal left inverted)`

it('puts the primary display first, and asks no tool at the next start', async () => {
  const file = path.join(mkdtempSync(path.join(tmpdir(), 'screen-')), 'screen.json')
  const tools = fakeCommands((command) => (command === 'xrandr' ? XRANDR : "'prefer-dark'"))
  const first = createScreen(file, 'linux', tools.commands)
  expect(first.workAreas().map(({ x, width }) => [x, width])).toEqual([
    [0, 1920],
    [1920, 1280],
  ])
  // The second screen relies on what is in the file after this.
  await first.refresh()

  const none = fakeCommands()
  const second = createScreen(file, 'linux', none.commands)
  expect(second.primaryWorkArea()).toEqual({ x: 0, y: 0, width: 1920, height: 1080 })
  expect(second.prefersDark()).toBe(true)
  expect(none.calls).toEqual([])

  const changed = vi.fn()
  second.onChanged(changed)
  // These tools answer with nothing, which must neither drop the two known displays nor call the
  // listener.
  await second.refresh()
  expect(second.workAreas()).toHaveLength(2)
  // Index 2 is the line of DP-1, so HDMI-1 is gone. Until the refresh nothing is reported.
  const unplugged = createScreen(file, 'linux', fakeCommands(() => XRANDR.split('\n')[2]).commands)
  unplugged.onChanged(changed)
  expect(changed).not.toHaveBeenCalled()
  await unplugged.refresh()
  expect(unplugged.workAreas()).toHaveLength(1)
  expect(changed).toHaveBeenCalledTimes(1)
})

it('fails where no display is known, so that callers take their own default', () => {
  // There is no file to read and the tools answer with nothing, so no rectangle is known.
  const screen = createScreen('/nowhere/screen.json', 'linux', fakeCommands().commands)
  expect(() => screen.primaryWorkArea()).toThrow()
})
