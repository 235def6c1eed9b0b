import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createSettings } from './settings'
import type { Settings } from './settings'

const NS = 'llm-deepseek'
let home: string
let settings: Settings

beforeEach(() => {
  home = mkdtempSync(path.join(os.tmpdir(), 'settings-'))
  settings = createSettings(home)
})

const set = (place: string[], value: unknown, expectedRevision?: string) =>
  settings.mutate({ ns: NS, ops: [{ op: 'set', path: place, value }], expectedRevision })

test('what the user sets lies over what ships, and taking it out brings that back', () => {
  const { value: shipped, revision } = settings.read(NS)
  const changed = set(['models'], [])
  expect(changed).toMatchObject({ user: { models: [] }, base: shipped })
  expect(changed.value).toEqual({ ...shipped, models: [] })
  expect(createSettings(home).read(NS)).toEqual(changed)
  const reset = settings.mutate({ ns: NS, ops: [{ op: 'unset', path: ['models'] }] })
  expect(reset).toMatchObject({ value: shipped, user: {}, revision })
})

test('a change that somebody else has overtaken is refused, and so is one in part', () => {
  const { revision } = settings.read(NS)
  const theirs = set(['displayName'], 'Theirs', revision)
  expect(() => set(['displayName'], 'Mine', revision)).toThrow(/conflict/)
  const ops = ['displayName', 'colour'].map((name) => ({
    op: 'set' as const,
    path: [name],
    value: 'x',
  }))
  expect(() => settings.mutate({ ns: NS, ops })).toThrow('"colour"')
  expect(settings.read(NS)).toEqual(theirs)
})

test('a service can bear any name', () => {
  const ns = 'llm-pi-ai'
  for (const name of ['constructor', '__proto__'])
    settings.mutate({ ns, ops: [{ op: 'set', path: ['providers', name, 'api'], value: 'x' }] })
  const { providers } = createSettings(home).read(ns).value
  expect(Object.entries(providers as object)).toEqual([
    ['constructor', { api: 'x' }],
    ['__proto__', { api: 'x' }],
  ])
  expect('api' in {}).toBe(false)
})

test('a damaged file is put aside, and the settings begin anew', () => {
  set(['displayName'], 'Mine')
  writeFileSync(path.join(home, 'storages/settings.json'), '{"llm-')
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(settings.read(NS).user).toEqual({})
  expect(told).toHaveBeenCalledOnce()
})
