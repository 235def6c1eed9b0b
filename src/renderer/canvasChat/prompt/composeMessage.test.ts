// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import { parseUserQueryText } from '../../conversation/prompts/envelope'
import { i18n } from '../../i18n'
import { createChatState } from '../workspace/chatState'
import type { CanvasExpert } from '../workspace/types'
import { composeMessage } from './composeMessage'
import type { MessageRequest } from './composeMessage'

beforeEach(() => {
  setActivePinia(createPinia())
  i18n.global.locale.value = 'en-US'
})

const PICTURE = 'file:///board/light.png'
const EXPERT: CanvasExpert = {
  id: '12',
  name: 'Ada "A" <b>',
  avatar: 'https://a.test/a.svg?x=1&y="2"',
  desc: '100% sure > "maybe"',
  field: '',
  school: '',
  intro: '',
  skillSlug: '',
  packageUrl: '',
  marketplace: '',
}
const MATERIALS: CanvasMaterial[] = [
  { id: '1', type: 'image', title: 'Light, "west"', imageUrl: PICTURE },
  { id: '2', type: 'image', title: 'The same again', imageUrl: PICTURE },
  { id: '3', type: 'note', title: '', imageUrl: '', content: 'Who stops here?' },
  { id: '4', type: 'ai_card', title: 'Q', imageUrl: '', content: '$&', cardSource: 'question' },
]

async function compose(text: string, request: Partial<MessageRequest> = {}, materials = MATERIALS) {
  const state = createChatState({ canvasId: 7, canvasTitle: () => 'Chairs' })
  state.materials.value = materials.map((one) => ({ ...one }))
  const payload = { message: text, finalPrompt: text, attachments: [] }
  return (await composeMessage(state, { payload, ...request })).message
}

const WORDS = 'What of <b>this</b>?\n\n[Note] "quoted" $1'

test('a message comes back from the agent as it was written, with what it was about', async () => {
  const { finalPrompt } = await compose(WORDS, { expert: EXPERT })
  expect(parseUserQueryText(finalPrompt)).toEqual({
    content: WORDS,
    expertName: 'Ada ”A” <b>',
    sourceImages: [PICTURE, PICTURE, '__note__', '__question__'],
    sourceImageNames: ['Light, "west"', 'The same again', 'Material', 'Q'],
  })
})

test.each(['critique', 'question'] as const)(
  'a request for a %s comes back with its kind and author',
  async (cardSource) => {
    const { finalPrompt } = await compose(WORDS, { expert: EXPERT, cardSource }, [])
    expect(parseUserQueryText(finalPrompt)).toEqual({
      content: WORDS,
      cardSource,
      expertName: 'Ada ”A” <b>',
      expertId: EXPERT.id,
      expertAvatar: EXPERT.avatar,
      expertRole: EXPERT.desc,
    })
  },
)

test('the element is written letter by letter as stored conversations have it', async () => {
  const { finalPrompt } = await compose('hi', { cardSource: 'question' }, MATERIALS.slice(2, 3))
  expect(finalPrompt.match(/<user_query.*/)?.[0]).toBe(
    '<user_query card_source="question" source_images="%5B%22__note__%22%5D" source_image_names="%5B%22Material%22%5D">hi</user_query>',
  )
})

test('the agent is told of each material once, and gets each picture once', async () => {
  const { finalPrompt, canvasContext, imageBlocks } = await compose('hi')
  const told = `Current canvas: Chairs

[Materials available this turn (4) — only those passed with this turn, not every material on the canvas]
- Material 1 (image): Light, "west"
  (This image is already attached to this message and can be viewed directly; no download needed)
- Material 2 (image): The same again
  (This image is already attached to this message and can be viewed directly; no download needed)
- Material 3 (note): 
  Content: Who stops here?
- Material 4 (question insight card): Q
  Content: $&`
  expect(canvasContext).toBe(told)
  expect(
    finalPrompt.startsWith(`<current_lesson_state>\n${told}\n</current_lesson_state>\n\n`),
  ).toBe(true)
  expect(imageBlocks).toMatchObject([{ type: 'image', uri: PICTURE }])
})

test('a file whose upload failed is named, and neither shown nor sent', async () => {
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const file = { type: 'file', size: 1, filePath: 'https://a.test/f' } as const
  const attachments = [
    { ...file, name: 'sent.pdf' },
    { ...file, name: 'refused.pdf', uploadError: 'No room' },
    { ...file, name: 'lost.pdf', filePath: '' },
  ]
  const payload = { message: 'hi', finalPrompt: 'hi', attachments }
  const { message, failedAttachments } = await composeMessage(state, { payload })
  expect(failedAttachments).toEqual(['refused.pdf', 'lost.pdf'])
  expect(message.files).toMatchObject([{ name: 'sent.pdf' }])
  expect(message.imageBlocks).toMatchObject([{ type: 'resource_link', name: 'sent.pdf' }])
})
