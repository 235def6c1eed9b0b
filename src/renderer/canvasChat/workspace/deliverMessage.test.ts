// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import type { Kept } from '../../sending/unsent/keptMessages'
import type { CanvasMessage } from '../prompt/canvasMessage'
import { createChatState } from './chatState'
import { createDelivery } from './deliverMessage'
import { createUnsentOfCanvas } from './unsentOfCanvas'

test('nobody hears more of a message that was given up while its session was starting', async () => {
  setActivePinia(createPinia())
  const showToast = vi.fn()
  vi.stubGlobal('showToast', showToast)
  // Answers a failure, so a delivery that went on to bind the expert would leave a call here and
  // could raise a toast.
  const prepareLocalExpert = vi.fn(async () => ({ ok: false, slug: 'ada', message: 'Broken' }))
  vi.stubGlobal('api', { sandbox: { prepareLocalExpert } })
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  state.sessionTaskType.value = 'local'
  const keep = async (message: CanvasMessage) => message as Kept<CanvasMessage>
  const { deliver, giveUp } = createDelivery(state, {
    start: {
      // The message is given up while deliver waits here: its own number is 1 and the counter goes
      // to 2. The session still starts, so only that comparison can end the delivery.
      async ensureSession() {
        giveUp()
        return true
      },
    },
    settleTaskType() {},
    sendMessage: async () => {},
    unsent: { ...createUnsentOfCanvas(state, () => false), keep },
  })
  const expert = { id: '1', name: 'Ada', skillSlug: 'ada' } as CanvasMessage['expert']
  const message: CanvasMessage = { prompt: 'Look', attachments: [], taskType: 'local', expert }
  expect(await deliver(message)).toBe(false)
  // One list of calls for each mock, and both must be empty: no expert was prepared, and no toast
  // told of a message that nobody waits for any more.
  expect([prepareLocalExpert, showToast].map(({ mock }) => mock.calls)).toEqual([[], []])
})
