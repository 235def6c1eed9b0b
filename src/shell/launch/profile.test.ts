import { mkdirSync, mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { prepareProfile } from './profile'

const WINDOW = {
  url: 'http://page.localhost/out/index.html',
  bounds: { x: 10, y: 20, width: 800, height: 500 },
}

it('puts windows in their places, keeps what is the browser’s own, and writes nothing twice', () => {
  const profile = mkdtempSync(path.join(tmpdir(), 'profile-'))
  const file = path.join(profile, 'Default/Preferences')
  mkdirSync(path.dirname(file))
  writeFileSync(file, '{"autofill":{"last_version_deduped":156},"browser":{"has_seen":true}}')

  prepareProfile(profile, [WINDOW])
  const place = { left: 10, top: 20, right: 810, bottom: 520, maximized: false }
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({
    autofill: { last_version_deduped: 156, profile_enabled: false },
    browser: {
      has_seen: true,
      app_window_placement: { page: { 'localhost_/out/index': { html: place } } },
    },
  })

  // A written file is another one, put in the place of the first.
  const { ino } = statSync(file)
  prepareProfile(profile, [WINDOW])
  expect(statSync(file).ino).toBe(ino)
})
