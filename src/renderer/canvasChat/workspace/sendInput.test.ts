// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import type { CanvasMessage } from '../prompt/canvasMessage'
import { createChatState } from './chatState'
import type { Delivery } from './deliverMessage'
import { createInputSender } from './sendInput'
import type { LearningInputSendPayload } from './types'

const showToast = vi.fn()
beforeEach(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('showToast', showToast)
})

/**
 * Holds just the fields that handleInputSend reads, hence the cast. With finalPrompt empty, the
 * prompt comes from message.
 */
const input = {
  message: 'Look',
  finalPrompt: '',
  attachments: [],
} as object as LearningInputSendPayload
const card = (id: string): CanvasMaterial => ({ id, type: 'note', title: id, imageUrl: '' })

test('a card that is added while a message is made ready goes out with the next one alone', async () => {
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const sent: string[][] = []
  const sender = createInputSender(state, {
    // Adds a card before it calls onBegin, which is after the sender noted the ids that go out.
    // Only 'first' is among those, so 'later' has to survive the clearing.
    async deliver({ board }: CanvasMessage, onBegin = () => {}) {
      state.materials.value = [...state.materials.value, card('later')]
      sent.push(board!.sources.names)
      onBegin()
      return true
    },
    giveUp() {},
  })
  state.materials.value = [card('first')]
  await sender.handleInputSend(input)
  // By now only 'later' should be left, and the slice keeps it. Had 'first' stayed, it would be
  // the one kept, and would go out twice.
  state.materials.value = state.materials.value.slice(0, 1)
  await sender.handleInputSend(input)
  expect(sent).toEqual([['first'], ['later']])
})

test('a file whose upload failed is named, and neither shown nor sent', async () => {
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const deliver = vi.fn<Delivery['deliver']>(async () => true)
  const file = { type: 'file', size: 1, filePath: 'https://a.test/f' } as const
  // One file in order, one with an upload error although it has a path, and one without a path:
  // either flaw alone must hold a file back.
  const attachments = [
    { ...file, name: 'sent.pdf' },
    { ...file, name: 'refused.pdf', uploadError: 'No room' },
    { ...file, name: 'lost.pdf', filePath: '' },
  ]
  await createInputSender(state, { deliver, giveUp() {} }).handleInputSend({
    ...input,
    attachments,
  })
  // The good file still goes out when others are refused, and each refused one gets its own toast,
  // in the order of the attachments.
  expect(deliver.mock.lastCall![0].attachments).toEqual([{ ...file, name: 'sent.pdf' }])
  expect(showToast.mock.calls.map(([text]) => text)).toEqual([
    expect.stringContaining('refused.pdf'),
    expect.stringContaining('lost.pdf'),
  ])
})

test('a message that stays in the composer gives way to what its author makes of it', async () => {
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const deliver = vi.fn<Delivery['deliver']>()
  // Given up while its session was starting, which goes on for a while.
  deliver.mockReturnValueOnce(new Promise(() => {}))
  // Serves the calls after the first, and begins their turns at once, which empties the list of
  // standing messages.
  deliver.mockImplementation(async (_, onBegin) => {
    onBegin!()
    return true
  })
  const { handleInputSend } = createInputSender(state, { deliver, giveUp() {} })
  // Not awaited, as this delivery never settles. The sender reaches deliver without waiting for
  // anything, so the first id is already noted when the second send starts.
  void handleInputSend(input)
  await handleInputSend(input)
  await handleInputSend(input)
  const [first, second, third] = deliver.mock.calls.map(([message]) => message)
  // The second message replaces the first, which never began. The second did begin, so the third
  // finds nothing to replace.
  expect([second!.replaces, third!.replaces]).toEqual([[first!.id], []])
})
