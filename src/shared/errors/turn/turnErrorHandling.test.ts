/*
 * Drives the handling of turn errors with a real chain and a fake chat of a single turn. The
 * chat's mocks change the turn's status as they are called, and the handling reads it back to
 * decide whether a failure is shown already. Translations are cut down to key names, so the
 * expected texts are the ends of keys.
 */
import { expect, test, vi } from 'vitest'
import { createTurnErrorChain } from './chain'
import { useTurnErrorHandling } from './turnErrorHandling'

const deps = {
  // Gives the last part of a key: chat.page.rebuildAction becomes rebuildAction. Values are
  // ignored.
  t: (key: string) => key.split('.').at(-1)!,
  cloudModels: () => ({ models: [], selectedId: '' }),
}

/** A chat with one turn, which a stop reason or an error ends. */
function chatWith(status: string, lastErrorMessage?: string) {
  const reported = lastErrorMessage ? { lastErrorMessage } : undefined
  const turn = { status }
  // Sets the status besides recording the call, as the handling looks at the last turn's status
  // afterwards.
  const errorTurn = vi.fn((..._shown: unknown[]) => void (turn.status = 'error'))
  const endTurn = vi.fn(() => void (turn.status = 'done'))
  const onSessionExpired = vi.fn()
  const handling = useTurnErrorHandling(deps, createTurnErrorChain(deps), {
    turns: () => [turn],
    // Only a running turn is current; with the status "error" there is none, which is what makes
    // late failures be ignored.
    getCurrentTurn: () => (turn.status === 'running' ? turn : undefined),
    getTaskType: () => 'cloud',
    getLastEndTurnError: () => reported,
    endTurn,
    errorTurn,
    onSessionExpired,
  })
  return { ...handling, errorTurn, endTurn, onSessionExpired }
}

test('a failure that nobody knows is shown as it is, with two ways out', () => {
  const { handlePromptCatch, errorTurn } = chatWith('running')
  // An error without a code, so it ends in showUnknown: the spaces are trimmed and no code is
  // passed.
  handlePromptCatch(new Error(' odd '))
  expect(errorTurn).toHaveBeenCalledWith(
    'odd\nunknown',
    undefined,
    { type: 'retry', label: 'retry' },
    [
      { type: 'retry', label: 'retry' },
      { type: 'rebuild_sandbox', label: 'rebuildAction' },
    ],
  )
})

test('a session that is gone is shown, then announced', () => {
  const { handlePromptCatch, errorTurn, onSessionExpired } = chatWith('running')
  // The code is a string here and still counts, because it is turned into a number before the
  // comparison.
  handlePromptCatch(Object.assign(new Error('Session not bound'), { code: '-32603' }))
  const renew = { type: 'retry', label: 'rebuildSession' }
  expect(errorTurn).toHaveBeenCalledWith('sessionExpired', '-32603', renew)
  expect(onSessionExpired).toHaveBeenCalledOnce()
})

// The last column lists the messages of all errorTurn calls, so an empty list means that no error
// was shown. endTurn is expected in each case.
test.each([
  ['end_turn', undefined, []],
  ['max_tokens', undefined, ['maxTokens']],
  ['error', 'model is gone.', ['turnAborted']],
])('a turn that ends with %s and the reason %s shows %j', (stopReason, lastError, shown) => {
  const { finalizeTurnOnEnd, endTurn, errorTurn } = chatWith('running', lastError)
  finalizeTurnOnEnd(stopReason)
  expect(endTurn).toHaveBeenCalledWith(stopReason, lastError && { lastErrorMessage: lastError })
  expect(errorTurn.mock.calls.map(([message]) => message)).toEqual(shown)
})

// Each chat hands over its own report, so the failed one's reason must not turn up in the other's
// endTurn.
test("one chat's failure does not end another chat's answer", () => {
  const [failed, answered] = [chatWith('running', 'model is gone.'), chatWith('running')]
  failed.finalizeTurnOnEnd('error')
  answered.finalizeTurnOnEnd('end_turn')
  expect(answered.endTurn).toHaveBeenCalledWith('end_turn', undefined)
})

// Covers both entries, as a late exception and a late stop may each follow a failure already on
// display.
test('a turn that already shows its failure is left alone', () => {
  const chat = chatWith('error')
  chat.handlePromptCatch(new Error('late'))
  chat.finalizeTurnOnEnd('error')
  expect(chat.errorTurn).not.toHaveBeenCalled()
  expect(chat.endTurn).not.toHaveBeenCalled()
})
