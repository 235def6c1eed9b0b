/*
 * Checks the helpers behind the checkpoint picker: how times are sorted and written, what an
 * error's reason may show, and which tone and text a rollback's outcome gets. They are called
 * directly, without a picker or a sandbox.
 */
import { beforeEach, expect, test } from 'vitest'
import { i18n } from '../../i18n'
import { formatCheckpointTime, sortCheckpointVersions } from './checkpointTimes'
import { describeErrorReason } from '../describeErrorReason'
import { describeRecreateFailure, describeRecreateResult } from './recreateFeedback'

beforeEach(() => {
  // The expected texts below are English, so the language must not depend on the machine.
  i18n.global.locale.value = 'en-US'
})

test('versions stand newest first, however their times are written, and the undated last', () => {
  // Ids are the positions in this list. The readable times fall in March 2024 (4), January 2024
  // (2) and November 2023 (1); 0 and 3 both count as time 0 and keep their order, as the sort is
  // stable.
  const times = ['', '1700000000', '2024-01-01T00:00:00Z', 'soon', '1710000000000']
  const versions = times.map((createdAt, index) => ({
    checkpointId: String(index),
    createdAt,
    description: '',
    type: '',
  }))
  const sorted = sortCheckpointVersions(versions).map(({ checkpointId }) => checkpointId)
  expect(sorted).toEqual(['4', '2', '1', '0', '3'])
})

test('times are those of this machine, and what is none is shown as it is', () => {
  // Built from local parts, month 0 being January, so the expected text holds in any time zone.
  // Whole seconds make the division by 1000 come out even.
  const time = new Date(2026, 0, 2, 3, 4).getTime()
  expect([String(time), String(time / 1000), 'soon', ''].map(formatCheckpointTime)).toEqual([
    '2026-01-02 03:04',
    '2026-01-02 03:04',
    'soon',
    '',
  ])
})

test('a reason names no place and no key', () => {
  const reason = describeErrorReason(
    new Error('POST http://10.0.0.7:8080/x on sbx-1.cluster.internal?token=abc&b=1 failed'),
  )
  expect(reason).toBe('POST http://<host>/x on <host>?token=<redacted>&b=1 failed')
  expect(describeErrorReason(new Error('x'.repeat(300)))).toHaveLength(200)
})

test('what became of the files is told with the time that the user chose', () => {
  // Neither word is a readable time, so each would appear as it is; "then" in the text proves that
  // the checkpoint's own time wins over `restoredAt`.
  const result = { skillsLost: false, restoredAt: 'now', checkpointCreatedAt: 'then' }
  const textOf = (kind: 'restored' | 'recreated' | 'unsupported') =>
    describeRecreateResult({ kind, ...result })
  expect(textOf('restored')).toMatchObject({
    tone: 'success',
    text: expect.stringContaining('back to then'),
  })
  expect(textOf('recreated')).toMatchObject({
    tone: 'warning',
    text: expect.stringContaining('Files in the sandbox'),
  })
  expect(textOf('unsupported')).toMatchObject({ tone: 'warning' })
})

// The last code is not among the known ones, so its text carries the error's own message.
test.each([
  ['restore_timeout', 'warning', /may still be running/],
  ['recreate_in_progress', 'warning', /another version/],
  ['restore_failed', 'error', /Restore failed: no link/],
])('a rollback that ends with %s is told as %s', (code, tone, text) => {
  const feedback = describeRecreateFailure(Object.assign(new Error('no link'), { code }))
  expect(feedback.tone).toBe(tone)
  expect(feedback.text).toMatch(text)
})
