import { expect, it } from 'vitest'
import { findBrowser } from './findBrowser'

const PROGRAMS = 'C:\\Program Files (x86)'
const EDGE = `${PROGRAMS}\\Microsoft\\Edge\\Application\\msedge.exe`

it.each([
  [
    'the one that the user names',
    { QUENLOFT_BROWSER: '/opt/b', PATH: '/usr/bin' },
    'linux',
    '/opt/b',
  ],
  ['one on PATH', { PATH: '/none:/usr/bin' }, 'linux', '/usr/bin/chromium'],
  ['one at its usual place', { 'ProgramFiles(x86)': PROGRAMS }, 'win32', EDGE],
] as const)('finds %s', (_name, env, platform, expected) => {
  expect(findBrowser(env, platform, (file) => file === expected)).toBe(expected)
})

it('tells the user what to install when there is none', () => {
  expect(() => findBrowser({}, 'linux', () => false)).toThrow(/Install Chromium, Chrome or Edge/)
})
