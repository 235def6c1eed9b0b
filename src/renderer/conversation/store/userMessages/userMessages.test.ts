/*
 * Tests how user messages become turns, mostly by sending frames through a whole conversation and
 * looking at the turn that results. Live messages and those of a past are told apart by the
 * notification's fields, since references in their texts are handled differently. The last test
 * calls keepSent directly on turns made by hand.
 */
import { expect, test } from 'vitest'
import type { NotificationMeta } from '../../../../shared/session'
import { LANGUAGE_INSTRUCTION } from '../../prompts/responseLanguage'
import { getPromptTemplates } from '../../prompts/templates'
import { aTurn } from '../../workspace/testing/turns'
import { converse, frame, past } from '../testing/conversation'
import { keepSent } from './keepSent'

/** The turn that a message begins which this page has not sent. */
function receive(content: unknown, meta: NotificationMeta = {}) {
  // Each call has a conversation of its own, so the first turn can only come from this message;
  // the result is undefined if none began.
  const { hear, turns } = converse()
  hear(frame('user_message_chunk', { content }, meta))
  return turns[0]
}

/**
 * The shown name loses the leading digits with their hyphen, and %20 becomes a space: "plan
 * A.pdf".
 */
const UPLOAD = 'https://s.test/up/1700000000000-plan%20A.pdf'
/**
 * The query holds a semicolon and an ampersand, and one row puts Chinese text right behind it, so
 * the address must end neither too early nor too late.
 */
const SIGNED = 'https://s.test/a.png?q-sign-time=1;2&q-signature=0af9'

test.each([
  [`@${UPLOAD} please read`, 'please read', { files: [{ name: 'plan A.pdf', filePath: UPLOAD }] }],
  [`@${SIGNED}看看`, '看看', { images: [{ url: SIGNED, name: 'a.png' }] }],
  [
    '@a.png@b.md go',
    'go',
    { images: [{ url: 'a.png', name: 'a.png' }], files: [{ name: 'b.md' }] },
  ],
  ['@📎my plan.pdf', '', { files: [{ name: 'my plan.pdf' }] }],
  ['see @/root/1700000000000-a.pdf', 'see', { files: [{ name: 'a.pdf' }] }],
  ['a <attached_file name="b.md" path="/b.md"/>', 'a', { files: [{ name: 'b.md' }] }],
  ['Hello @Anna', 'Hello @Anna', {}],
])('a live message %j says %j', (text, content, attachments) => {
  expect(receive(text)?.userMessage).toMatchObject({ content, ...attachments })
})

test('a past has its attachments as blocks, and its references are dropped', () => {
  const image = { type: 'image', uri: SIGNED, _meta: { filename: 'a.png' } }
  const file = { type: 'resource_link', uri: 'file:///b.md', name: 'b.md', _meta: { bytes: 3 } }
  // Both references stand in the text as well as in blocks of their own; the text must lose them
  // without the attachments doubling.
  const text = { type: 'text', text: `@${SIGNED}\n@file:///b.md\n\nDraw` }
  expect(receive([image, file, text], past)?.userMessage).toMatchObject({
    content: 'Draw',
    images: [{ url: SIGNED, name: 'a.png' }],
    files: [{ name: 'b.md', filePath: 'file:///b.md', size: 3 }],
  })
})

// The first two rows have paths with spaces and with further @ signs in folder and file names,
// where a reference cannot simply end at the next space or @. The other rows show what has to
// stay: a heading, a tag that the user typed, and a web address in a past that has no attachment
// blocks.
test.each([
  ['@/home/ann/.config/my plan.pdf\n\nRead it', 'Read it'],
  ['@/home/ann/.config/@ann/my logo@2x.png\n@/home/ann/b.png\n\nLook', 'Look'],
  ['### 写一段介绍', '### 写一段介绍'],
  [
    '<current_time>Monday</current_time>\n<user_story>Ann</user_story>',
    '<user_story>Ann</user_story>',
  ],
  [
    `${LANGUAGE_INSTRUCTION['zh-CN']}\n\n@https://a.test/x.png 这张图是什么`,
    '@https://a.test/x.png 这张图是什么',
  ],
])('of %j a past keeps the words of its user', (text, content) => {
  expect(receive(text, past)?.userMessage.content).toBe(content)
})

test('a past without attachments of its own has those that it was sent with', () => {
  const sourceContentBlocks = [{ type: 'resource_link', uri: '/b.md', name: 'b.md' }]
  const turn = receive('@b.md Draw', { ...past, extra: { sourceContentBlocks } })
  expect(turn?.userMessage).toMatchObject({ content: 'Draw', files: [{ name: 'b.md' }] })
})

test('a message to an expert brings its materials, each once', () => {
  // This address and the first source differ only in their query. Their paths are both /a.png, so
  // they count as one picture, and the address that was there first is kept.
  const url = 'https://s.test/a.png?old'
  const turn = receive(
    [
      { type: 'image', uri: url, name: 'a.png' },
      { type: 'image', name: 'b.png', _meta: { attachmentId: 'b' } },
      { type: 'resource_link', name: 'Light', _meta: { attachmentId: 'c' } },
      {
        type: 'text',
        text: '<inspiration>Light\n- from above</inspiration><user_query expert_name="Ada" card_source="critique">Judge</user_query>',
      },
    ],
    {
      ...past,
      cardSource: 'question',
      expert_id: 7,
      sourceImages: [
        'https://s.test/a.png?new',
        'https://s.test/b.png',
        '__note__',
        'https://s.test/c.png',
        'odd',
      ],
      source_image_names: ['', 'b.png', 'Idea', 'Light'],
    },
  )
  // The envelope's "critique" wins over "question", and the number 7 becomes text. The picture
  // b.png has no address, is matched by name and gets the one of its source. The note becomes a
  // file without a path. The file "Light" has only an id and shares its name with the picture
  // c.png, so it is left out, and "odd" is neither a mark nor a web address.
  expect(turn).toMatchObject({
    expertName: 'Ada',
    expertId: '7',
    cardSource: 'critique',
    userMessage: {
      content: 'Judge',
      images: [
        { url },
        { url: 'https://s.test/b.png', attachmentId: 'b' },
        { url: 'https://s.test/c.png', name: 'Light' },
      ],
      files: [{ name: 'Idea', filePath: '' }],
      inspirations: [{ title: 'Light', inspire_list: ['from above'] }],
    },
  })
})

test('what a canvas message was told of the board is read back without the text that speaks of it', () => {
  // The guard stands before the state, whose tags have lines of their own. The line breaks around
  // "A note" are trimmed from the result.
  const prompt = [
    getPromptTemplates('en-US').canvas.localTurnGuard,
    '<current_lesson_state>\nA note\n</current_lesson_state>',
    '<user_query>Judge</user_query>',
  ]
  const { userMessage } = receive(prompt.join('\n\n'), past)!
  expect(userMessage).toMatchObject({ content: 'Judge', canvasContext: 'A note' })
})

test('a message that was stopped before its agent told of it stands there once', () => {
  const { startTurn, endTurn, hear, turns } = converse()
  startTurn('Draw')
  endTurn('cancelled')
  const told = (text: string) => frame('user_message_chunk', { content: { type: 'text', text } })
  // The last turn is cancelled, has the same text and shows no progress, so it takes the message.
  // "Draw again" differs in its text and begins a second turn.
  hear(told('Draw'))
  expect(turns).toHaveLength(1)
  hear(told('Draw again'))
  expect(turns).toHaveLength(2)
})

test('a message begins a turn only if it says or brings something, and no field is empty', () => {
  expect(receive('')).toBeUndefined()
  // The exact list of keys shows that images and files are left out when there are none, not kept
  // as empty lists.
  expect(Object.keys(receive('a')!.userMessage)).toEqual(['id', 'content', 'createdAt'])
  expect(receive('a')).not.toHaveProperty('isHistory')
})

test('of a message that is told again, the words that were typed stand, and its file is found', () => {
  const sent = (content: string, fields: object = {}) =>
    aTurn({
      userMessage: { id: 'u', content, files: [{ name: 'a.md', filePath: '/a.md' }] },
      ...fields,
    })
  const told = (content: string) =>
    aTurn({ userMessage: { id: 'u', content, files: [{ name: 'a.md', attachmentId: 'x' }] } })
  // The turns are paired by their place. Only the first takes over the typed words: its told text
  // is the last paragraph of what was sent. The second sent turn is marked as history, and the
  // third has another text.
  const replaced = [sent('One\n\n\nTwo'), sent('Lost', { isHistory: true }), sent('Other')]
  const turns = [told('Two'), told('Lost\nFound'), told('Another')]
  keepSent(replaced, turns)
  expect(turns.map(({ userMessage }) => userMessage.content)).toEqual([
    'One\n\n\nTwo',
    'Lost\nFound',
    'Another',
  ])
  // The first call changed its turns in place, so turns[0] now carries the longer text. Marked as
  // history, it still passes that text on, and its file gains the path while keeping the id.
  const again = [told('Two')]
  keepSent([{ ...turns[0]!, isHistory: true }], again)
  expect(again[0]!.userMessage).toMatchObject({
    content: 'One\n\n\nTwo',
    files: [{ filePath: '/a.md', attachmentId: 'x' }],
  })
})
