/*
 * Checks how a file's text and its stored record turn into diff rows. A helper flattens each row
 * to a string, so the cases can compare whole diffs at a glance. They cover edits undone to find
 * the earlier text, a stored first version, the fallback to plain rows and new files, whose lines
 * all count as added.
 */
import { expect, test } from 'vitest'
import type { ArtifactStoreItem } from '../types'
import { readChange } from './readChange'

const SIGNS = { ctx: ' ', add: '+', del: '-' }

/**
 * Prints old number, sign, new number, a space and the text: a deleted second line reads "2- b",
 * an added one "+2 x". The record counts as edited unless `more` says otherwise.
 */
async function show(text: string, more: Partial<ArtifactStoreItem>): Promise<string[]> {
  const { rows } = await readChange([text], { lastOp: 'edit', ...more })
  return rows.map(
    ({ type, oldNo, newNo, text: lines }) => `${oldNo ?? ''}${SIGNS[type]}${newNo ?? ''} ${lines}`,
  )
}

const edits = (...pairs: [string, string][]) =>
  pairs.map(([oldText, newText]) => ({ oldText, newText }))

test('a change shows what was there before it', async () => {
  const rows = ['1 1 a', '2- b', '+2 x', '3 3 c']
  expect(await show('a\nx\nc\n', { edits: edits(['b', 'x']) })).toEqual(rows)
  // Two edits in a row, b to w and w to x, must give the same rows as b to x: the step between
  // never shows.
  expect(await show('a\nx\nc\n', { edits: edits(['b', 'w'], ['w', 'x']) })).toEqual(rows)
})

test('a file that a command wrote over is compared with what it was made with', async () => {
  const rows = ['1 1 a', '2- b', '+2 x']
  expect(await show('a\nx\n', { firstText: 'a\nb\n', edits: [] })).toEqual(rows)
})

test('a file that was written since, or is long, shows its lines as they are', async () => {
  // "gone" isn't in the text, so the edit can't be undone. Both lines then share one row, numbered
  // by its first line.
  expect(await show('a\nb', { edits: edits(['x', 'gone']) })).toEqual([' 1 a\nb'])
  const long = 'x\n'.repeat(1_501)
  expect(await show(long, { edits: edits(['y', 'x']) })).toEqual([` 1 ${long}`])
})

test('every line of a new file was added, however long it is', async () => {
  expect(await show('x\ny\n', { lastOp: 'create' })).toEqual(['+1 x\ny\n'])
  expect(await show('', { lastOp: 'create' })).toEqual([])
  const long = `${'x'.repeat(9)}\n`.repeat(3_000)
  const { rows, added } = await readChange([long], { lastOp: 'create' })
  // Splitting at line breaks gives one part more than there are breaks, which is just the number
  // of the line where the second row starts.
  expect(rows[1]!.newNo).toBe(rows[0]!.text.split('\n').length)
  expect(added).toBe(3_000)
  expect((await readChange(['x'.repeat(30_000)], { lastOp: 'create' })).added).toBe(1)
})
