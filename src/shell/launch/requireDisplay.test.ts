import { expect, it } from 'vitest'
import { requireDisplay } from './requireDisplay'

it('refuses a Linux session without any display, and no other', () => {
  expect(() => requireDisplay({}, 'linux')).toThrow('no display')
  requireDisplay({ DISPLAY: ':0' }, 'linux')
  requireDisplay({ WAYLAND_DISPLAY: 'wayland-0' }, 'linux')
  requireDisplay({}, 'darwin')
})
