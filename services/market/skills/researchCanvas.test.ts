/*
 * Runs check-plan.mjs as a process of its own on damaged plans, then looks at its exit status, its
 * message and the file it wrote back. The tests share one file that each overwrites first, so they
 * can't run at the same time.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'

const SCRIPT = path.join(import.meta.dirname, 'researchCanvas/scripts/check-plan.mjs')
const file = path.join(mkdtempSync(path.join(tmpdir(), 'plan-')), 'canvas-plan-1.json')

const CARD = '{"id": "a", "heading": "A", "body": "BODY"}'
/**
 * Damaged in three ways: commas before closing brackets, a card that has only a numeric id, and a
 * module with an unknown key. The body is put in by a function, since replace would give a "$" in
 * a plain string a special meaning.
 */
const plan = (body: string) =>
  `{"modules": [{"key": "people", "cards": [${CARD.replace('BODY', () => body)}, {"id": 1},],}, {"key": "other"}]}`

test.each([
  ['fences and words around it', `Here:\n\`\`\`json\n${plan('x')}\n\`\`\`\nDone`, 'x'],
  ['quotation marks in a text', plan('the "quiet" room, he said'), 'the ”quiet” room, he said'],
  ['a line break and backslashes', plan('C:\\dir \\"a\\"\n, ]'), 'C:\\dir "a"\n, ]'],
])('a plan with %s is mended', (_, text, body) => {
  writeFileSync(file, text)
  const { status, stdout } = spawnSync(process.execPath, [SCRIPT, file], { encoding: 'utf8' })
  // The one item reported as removed is the card with id 1.
  expect([status, stdout]).toEqual([0, expect.stringContaining('people：去掉了 1 项')])
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({
    generationStatus: 'success',
    modules: [{ key: 'people', cards: [{ id: 'a', body }], images: [], edges: [] }],
  })
})

test('a plan with empty entries loses those alone', () => {
  // A card needs an id and a body; a null heading doesn't cost it its place.
  const card = '{"id": "a", "heading": null, "body": "x"}'
  writeFileSync(file, `{"modules": [null, {"key": "people", "cards": [${card}], "edges": [null]}]}`)
  expect(spawnSync(process.execPath, [SCRIPT, file]).status).toBe(0)
  expect(JSON.parse(readFileSync(file, 'utf8')).modules).toMatchObject([{ cards: [{ id: 'a' }] }])
})

test('what is no plan is kept as it was written, and fails', () => {
  writeFileSync(file, '{"modules": [')
  expect(spawnSync(process.execPath, [SCRIPT, file]).status).toBe(1)
  // The whole input stays readable under raw_output, although the file itself is now valid JSON.
  expect(JSON.parse(readFileSync(file, 'utf8')).raw_output).toBe('{"modules": [')
})
