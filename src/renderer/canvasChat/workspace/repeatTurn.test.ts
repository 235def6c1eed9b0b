// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { composeMessage } from '../prompt/composeMessage'
import { createChatState } from './chatState'
import { createTurnRepeater } from './repeatTurn'
import type { InputSender } from './sendInput'
import { createUnsentOfCanvas } from './unsentOfCanvas'

test('a turn is repeated with the board as it was, and nothing that waits for the next message', async () => {
  setActivePinia(createPinia())
  const state = createChatState({ canvasId: 7, canvasTitle: () => 'Chairs' })
  const sendShown = vi.fn<InputSender['sendShown']>(async () => {})
  const unsent = createUnsentOfCanvas(state, () => false)
  const { regenerateTurn } = createTurnRepeater(state, {
    sendShown,
    unsent,
    deliver: async () => true,
    refreshExperts: async () => {},
  })
  // Images and names belong together by their position, so the note's marker stands beside the
  // note's text and the picture's address beside its name.
  const turnMeta = {
    canvasContext: 'As it was',
    sourceImages: ['__note__', 'https://a.test/old.png'],
    sourceImageNames: ['Who stops here?', 'old.png'],
  }
  const images = [{ url: 'https://a.test/old.png', name: 'old.png' }]
  // The note is given as a file with a name alone, which messageOf has to turn back into a card of
  // the board. The picture has an address and returns as an attachment.
  state.store.startTurn('Look', undefined, images, [{ name: 'Who stops here?' }], turnMeta)
  state.store.endTurn('end_turn')
  // Chosen on the board after the turn ended, so it belongs to the next message and must not slip
  // into the repeated one.
  state.materials.value = [
    { id: '9', type: 'image', title: 'new.png', imageUrl: 'https://a.test/new.png' },
  ]

  await regenerateTurn()
  // Composing what sendShown was given covers the whole way from a stored turn to the prompt that
  // the agent would read.
  const message = await composeMessage(state, sendShown.mock.lastCall![0])
  expect(message).toMatchObject({ turnMeta, images, files: [{ name: 'Who stops here?' }] })
  expect(message.finalPrompt).toContain('As it was')
  expect(JSON.stringify(message)).not.toContain('new.png')
})
