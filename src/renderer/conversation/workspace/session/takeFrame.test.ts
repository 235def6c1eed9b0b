/*
 * Feeds frames through a real store, tail and run tracker, and reads after each whether the turn
 * counts as running.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { converse, ends, past, says, user } from '../../store/testing/conversation'
import { createTurnRuns } from '../turns/turnRuns'
import { createHistoryTail } from './historyTail'
import { createFrameTaker } from './takeFrame'

test('a turn from before a reload is followed until it ends or is stopped', () => {
  const store = converse()
  // One pair of refs is shared by the runs, the tail and the taker, so each sees what another has
  // set.
  const flags = { isPrompting: ref(false), isPromptSent: ref(false) }
  const runs = createTurnRuns(flags)
  const tail = createHistoryTail(store, flags.isPrompting)
  const take = createFrameTaker({ store, tail, hasSent: runs.hasSent, onLost: () => {}, ...flags })
  const isRunningAfter = (frame: Parameters<typeof take>[0]) => {
    take(frame)
    return flags.isPrompting.value
  }
  take(user('Draw', past))
  // The frames are taken in order, each building on the state the last one left.
  expect([says('a'), ends(), says('b')].map(isRunningAfter)).toEqual([true, false, true])
  runs.stop()
  expect(isRunningAfter(says('c'))).toBe(false)
})
