import { expect, test } from 'vitest'
import type { ArtifactStoreItem } from '../types'
import { readChange } from './readChange'

const SIGNS = { ctx: ' ', add: '+', del: '-' }

function show(text: string, more: Partial<ArtifactStoreItem>): string[] {
  const item: ArtifactStoreItem = { path: 'a', name: 'a', kind: 'change', lastOp: 'edit', ...more }
  const change = readChange(text, item)
  return change
    .slice(0, change.count)
    .map(
      ({ type, oldNo, newNo, text: line }) => `${oldNo ?? ''}${SIGNS[type]}${newNo ?? ''} ${line}`,
    )
}

const edits = (...pairs: [string, string][]) =>
  pairs.map(([oldText, newText]) => ({ oldText, newText }))

test('a change shows what was there before it', () => {
  const rows = ['1 1 a', '2- b', '+2 x', '3 3 c']
  expect(show('a\nx\nc\n', { edits: edits(['b', 'x']) })).toEqual(rows)
  expect(show('a\nx\nc\n', { edits: edits(['b', 'w'], ['w', 'x']) })).toEqual(rows)
})

test('a file that a command wrote over is compared with what it was made with', () => {
  expect(show('a\nx\n', { firstText: 'a\nb\n', edits: [] })).toEqual(['1 1 a', '2- b', '+2 x'])
})

test('a file that was written since, or is long, shows its lines as they are', () => {
  expect(show('a\nb', { edits: edits(['x', 'gone']) })).toEqual(['1 1 a', '2 2 b'])
  const long = 'x\n'.repeat(1_501)
  expect(new Set(show(long, { edits: edits(['y', 'x']) }).map((row) => row.at(-1)))).toEqual(
    new Set(['x']),
  )
  expect(show(long, { lastOp: 'create' }).at(-1)).toBe('+1501 x')
})

test('every line of a new file was added', () => {
  expect(show('x\ny\n', { lastOp: 'create' })).toEqual(['+1 x', '+2 y'])
  expect(show('', { lastOp: 'create' })).toEqual([])
})
