import { expect, test, vi } from 'vitest'
import type { TurnBlock } from '../../chatTurn'
import { aText, aToolCall, anArtifact, aTurn } from '../testing/turns'
import { filterSideEffectsByTurnEvidence } from './turnEvidence'
import { diffWorkspaceSnapshot, parseMtime } from './workspaceSnapshot'

test('new and newer files are found, and nothing that tools leave behind', () => {
  const before = new Map([
    ['same.md', 5],
    ['newer.md', 5],
    ['timeless.md', undefined],
    ['gone.md', 5],
  ])
  const after = new Map([
    ['same.md', 5],
    ['newer.md', 6],
    ['timeless.md', 6],
    ['art/report.final.pdf', undefined],
    ['Makefile', 7],
    ['.config/own.json', 7],
    ['draft.tmp', 7],
    ['attachments/brief.md', 7],
  ])
  const found = diffWorkspaceSnapshot(before, after)
  expect(found.map(({ name, language, operation }) => [name, language, operation])).toEqual([
    ['newer.md', 'md', 'modify'],
    ['report.final.pdf', 'pdf', 'create'],
    ['Makefile', 'Makefile', 'create'],
  ])
})

test.each([
  ['2026-01-01T00:00:00Z', 1_767_225_600_000],
  ['1767225600000', 1_767_225_600_000],
  [12, 12],
  ['soon', undefined],
  ['', undefined],
])('the time %j is %s', (time, expected) => {
  expect(parseMtime(time)).toBe(expected)
})

const shell = aToolCall({ rawInput: { command: 'python draw.py --out Chart.PNG' } })
const thought: TurnBlock = { ...aText('chart.png'), type: 'thinking', startedAt: 0 }

test.each<[string, TurnBlock[], boolean]>([
  ['named in what a tool was given', [shell], true],
  ['named in the answer of a turn with tools', [aText('See chart.png.'), aToolCall()], true],
  ['named in an answer without tools', [aText('See chart.png.')], false],
  ['only thought of', [thought, aToolCall()], false],
  ['named to a tool that failed', [{ ...shell, status: 'failed' }], false],
])('a changed file that is %s belongs to the turn: %s', (_name, blocks, isOwned) => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  const changed = [anArtifact('art/chart.png', { operation: 'create' })]
  const owned = filterSideEffectsByTurnEvidence(changed, aTurn({ blocks }))
  expect(owned).toEqual(isOwned ? changed : [])
})
