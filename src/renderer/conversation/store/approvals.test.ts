/*
 * Plays approval messages into a conversation and checks the status of the resulting blocks, also
 * after the turn has ended.
 */
import { expect, test } from 'vitest'
import { converse, frame } from './testing/conversation'

const asks = (fields: object = {}) =>
  frame('_spindrel-ext/approval', { request: { requestId: 'a1', toolName: 'Bash', ...fields } })
const withdrawn = (requestId: string) => frame('_spindrel-ext/interaction_cancelled', { requestId })

test('an approval is asked once, withdrawn, asked again and answered', () => {
  const { hear, startTurn, setApprovalStatus, endTurn } = converse()
  const turn = startTurn('')
  const status = () => turn.blocks.map((block) => block.type === 'approval' && block.status)
  // The empty `callId` and `reason` give way to `toolUseId` and `description`. The second request
  // has the same id, so it adds no block.
  hear(asks({ callId: '', toolUseId: 'c1', reason: '', description: 'rm -r x' }), asks())
  expect(turn.blocks).toMatchObject([{ toolCallId: 'c1', reason: 'rm -r x', status: 'waiting' }])
  hear(withdrawn('a1'), withdrawn('other'))
  expect(status()).toEqual(['cancelled'])
  hear(asks())
  expect(status()).toEqual(['waiting'])
  endTurn('end_turn')
  expect(status()).toEqual(['cancelled'])
  // An answer's failure can still be noted after the end, because blocks are sought in all turns.
  setApprovalStatus('a1', 'failed', 'No channel')
  expect(turn.blocks).toMatchObject([{ status: 'failed', error: 'No channel' }])
})

test('an abort leaves no approval waiting', () => {
  const { hear, startTurn, cancelPendingApprovals } = converse()
  const turn = startTurn('')
  // The third request has no id and could not be answered, so two blocks remain.
  hear(asks(), asks({ requestId: 'a2' }), asks({ requestId: undefined }))
  cancelPendingApprovals()
  expect(turn.blocks).toMatchObject([{ status: 'cancelled' }, { status: 'cancelled' }])
})
