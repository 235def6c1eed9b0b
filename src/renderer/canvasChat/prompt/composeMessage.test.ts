// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import { parseUserQueryText } from '../../conversation/prompts/envelope'
import { i18n } from '../../i18n'
import { createChatState } from '../workspace/chatState'
import type { CanvasExpert } from '../workspace/types'
import { viewBoard } from './boardView'
import type { CanvasMessage } from './canvasMessage'
import { composeMessage } from './composeMessage'

// The texts compared below are English, such as the fallback name "Material", so the locale is
// pinned; a new pinia keeps the stores of one test from reaching the next.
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
/**
 * The first two share one address, to show what is listed twice and what is sent once. The note
 * has no title, so its reference falls back to a general name. The card's content is `$&`, which a
 * string replacement would expand to the matched text if it were passed in unguarded.
 */
const MATERIALS: CanvasMaterial[] = [
  { id: '1', type: 'image', title: 'Light, "west"', imageUrl: PICTURE },
  { id: '2', type: 'image', title: 'The same again', imageUrl: PICTURE },
  { id: '3', type: 'note', title: '', imageUrl: '', content: 'Who stops here?' },
  { id: '4', type: 'ai_card', title: 'Q', imageUrl: '', content: '$&', cardSource: 'question' },
]

async function compose(
  prompt: string,
  request: Partial<CanvasMessage> = {},
  materials = MATERIALS,
  activeStage = '',
) {
  // The board is taken from the state after materials and stage are set, since it is a view of
  // that moment. `request` is spread last, so a test can override each default, the board
  // included.
  const state = createChatState({ canvasId: 7, canvasTitle: () => 'Chairs' })
  state.materials.value = materials
  state.activeStage.value = activeStage
  const board = viewBoard(state)
  return composeMessage(state, { prompt, attachments: [], taskType: 'cloud', board, ...request })
}

/**
 * Tags, quotes, a blank line, a bracketed label and `$1` are the kinds of text that wrapping,
 * parsing or replacing could damage.
 */
const WORDS = 'What of <b>this</b>?\n\n[Note] "quoted" $1'

test('a message comes back from the agent as it was written, with what it was about', async () => {
  const { finalPrompt } = await compose(WORDS, { expert: EXPERT })
  // The name's straight quotes return as `”` because `plain` swaps them to keep the attribute from
  // ending early. Titles keep theirs, since the lists are JSON and then percent-encoded. The
  // shared picture stands twice here, as both lists keep one entry for each material.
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
    // No materials and no stage leave those attributes empty, and empty ones are not written, so
    // the parsed result has no keys for them.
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
  // The slice leaves the note alone: `["__note__"]` percent-encoded is `%5B%22__note__%22%5D`. The
  // pattern's dot stops at a line break, so the match ends with the element's own line.
  const { finalPrompt } = await compose('hi', { cardSource: 'question' }, MATERIALS.slice(2, 3))
  expect(finalPrompt.match(/<user_query.*/)?.[0]).toBe(
    '<user_query card_source="question" source_images="%5B%22__note__%22%5D" source_image_names="%5B%22Material%22%5D">hi</user_query>',
  )
})

test('the agent is told of each material once, and gets each picture once', async () => {
  const { finalPrompt, turnMeta, imageBlocks } = await compose('hi')
  // The note's line ends in a blank after the colon because its title is empty here; the fallback
  // name is used for references, not in this list.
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
  expect(turnMeta!.canvasContext).toBe(told)
  expect(
    finalPrompt.startsWith(`<current_lesson_state>\n${told}\n</current_lesson_state>\n\n`),
  ).toBe(true)
  // An array in `toMatchObject` must match in length too, so a second block for the shared picture
  // would fail.
  expect(imageBlocks).toMatchObject([{ type: 'image', uri: PICTURE }])
})

test('notes and cards from outside the active stage reach the agent as well', async () => {
  // The slice keeps the note and the card, and both are put in a stage other than the active one.
  const elsewhere = MATERIALS.slice(2).map((one) => ({ ...one, stage: 'double_diamond:define' }))
  const { finalPrompt } = await compose('hi', {}, elsewhere, 'double_diamond:discover')
  expect(finalPrompt).toContain('Who stops here?')
  expect(parseUserQueryText(finalPrompt).sourceImages).toEqual(['__note__', '__question__'])
})

test('a picture whose address has run out gets a fresh one, and a link in a note stays', async () => {
  const fresh = 'https://a.test/x.png?e=99999999999'
  const httpRequest = async () => ({ status: 200, data: { code: 0, signed_url: fresh } })
  vi.stubGlobal('api', {
    httpRequest,
    getInspirationToken: async () => null,
    getAppConfig: async () => ({ apiUrl: 'https://b.test/zobrin' }),
  })
  // The link has the same `e=5` as the picture's address, so the test shows that text is left
  // alone even where it looks like something to renew.
  const content = 'See https://c.test/chairs?e=5'
  const imageUrl = 'https://a.test/x.png?e=5'
  const { finalPrompt, imageBlocks } = await compose('hi', {}, [
    { id: '1', type: 'image', title: 'x', imageUrl },
    { id: '2', type: 'note', title: 'y', imageUrl: '', content },
  ])
  expect(imageBlocks).toMatchObject([{ uri: fresh }])
  expect(finalPrompt).toContain(content)
})

test('a picture that was picked for an agent on this machine shows in its bubble', async () => {
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  // `composeMessage` passes no mode, so `writeMessage` reads it from the session's task type, not
  // from the request's own `taskType`.
  state.sessionTaskType.value = 'local'
  const filePath = 'file:///home/ann/canvas-local/7/attachments/1-%E5%9B%BE.png'
  const attachments = [{ type: 'image', name: '图.png', filePath } as const]
  const request = { prompt: 'hi', attachments, taskType: 'local', board: viewBoard(state) } as const
  const { images, imageBlocks } = await composeMessage(state, { ...request, attachments })
  // The board has no pictures, so the attachment comes first in `images`. Its percent-encoded name
  // is decoded for the page, while the agent's block keeps the file address unchanged.
  const address = new URL(images![0]!.url)
  expect([address.protocol, address.searchParams.get('p')]).toEqual([
    'sandbox-file:',
    'attachments/1-图.png',
  ])
  expect(imageBlocks).toMatchObject([{ type: 'image', uri: filePath }])
})
