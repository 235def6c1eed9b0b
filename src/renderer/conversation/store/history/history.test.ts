/*
 * Checks how a past comes back: repeated exchanges collapse, unfinished blocks are settled, and
 * pictures get addresses that work. Turns come either from a cache through `hydrate` or as
 * replayed messages through `hear`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ChatTurn, TurnBlock } from '../../chatTurn'
import { converse, frame, past } from '../testing/conversation'
import { extractMarkdownImageUrls } from './refreshImageUrls'

afterEach(() => void vi.unstubAllGlobals())

let count = 0
/**
 * Every copy gets new ids and times from `count`, so the tests also show that these don't keep
 * equal exchanges apart.
 */
const replayed = (blocks: object[], fields: Partial<ChatTurn> = {}): ChatTurn => ({
  id: `turn_${++count}`,
  userMessage: { id: `user_${count}`, content: 'Draw' },
  blocks: blocks.map(
    (block) => ({ id: `block_${++count}`, createdAt: count, ...block }) as TurnBlock,
  ),
  status: 'completed',
  isHistory: true,
  artifacts: [],
  createdAt: count,
  ...fields,
})

const said = (content: string) => ({ type: 'text', content, isStreaming: false, isOpen: false })
const asked = (answer: string) => ({
  type: 'ask_user',
  question: 'Which?',
  status: 'answered',
  answer,
})

// Three equal copies in a row are the least that collapses; two may be a user who repeated
// himself. The answers `a`, `b` and `c` differ in a field that is compared, so all three stay.
test.each([
  ['three copies of an exchange', ['a', 'a', 'a'].map(said), 1],
  ['two', ['a', 'a'].map(said), 2],
  ['a question that was answered differently each time', ['a', 'b', 'c'].map(asked), 3],
])('%s in a cache', (_name, blocks, shown) => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const { hydrate, turns } = converse()
  hydrate(blocks.map((block) => replayed([block])))
  expect(turns).toHaveLength(shown)
})

test('nothing in a cached turn still goes on, but a question still waits', () => {
  const { hydrate, turns, currentTurn, startTurn } = converse()
  // This turn must be gone afterwards, since `hydrate` resets the conversation before it fills it.
  startTurn('before')
  const thinking = { type: 'thinking', content: 'a', isStreaming: true, isOpen: true, startedAt: 1 }
  const call = { type: 'tool_call', title: 'Bash', status: 'in_progress' }
  const question = { type: 'ask_user', question: 'Which?', status: 'waiting' }
  hydrate([replayed([thinking, call, question], { status: 'streaming' })])
  expect(currentTurn.value).toBeUndefined()
  expect(turns).toMatchObject([
    {
      status: 'completed',
      stopReason: 'end_turn',
      blocks: [
        { isStreaming: false, isOpen: false, durationMs: expect.any(Number) },
        { status: 'completed' },
        { status: 'waiting' },
      ],
    },
  ])
})

test('addresses that expire are renewed wherever a past turn shows them', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // `a` is the beginning of `longer`, so a careless replacement would also change the longer
  // address and give `a?signed.png`.
  const [a, longer, broken] = ['https://s.test/a', 'https://s.test/a.png', 'https://s.test/x']
  // A refused address must stay as it was without keeping the other two from being renewed.
  const ensureSignedUrl = vi.fn(async (url: string) => {
    if (url === broken) throw new Error('refused')
    return `${url}?signed`
  })
  const { hydrate, turns, refreshAllTurnImageUrls } = converse({ ensureSignedUrl })
  // Shows `a` as a picture and as bare text; both are expected to change, as the replacement
  // covers the whole text.
  const content = `![](${a}) ${a} ![x](${longer} "X") ![](${broken}) ![](/local.png)`
  const images = [
    { url: a, name: '' },
    { url: 'data:x', name: '' },
  ]
  hydrate([replayed([said(content)], { userMessage: { id: '', content: '', images } })])
  await refreshAllTurnImageUrls()
  expect(turns[0]).toMatchObject({
    userMessage: { images: [{ url: `${a}?signed` }, { url: 'data:x' }] },
    blocks: [
      {
        content: `![](${a}?signed) ${a}?signed ![x](${longer}?signed "X") ![](${broken}) ![](/local.png)`,
      },
    ],
  })
  // One call each for `a`, `longer` and `broken`: `a` is asked for once despite its three places,
  // and the `data:` and local addresses not at all.
  expect(ensureSignedUrl).toHaveBeenCalledTimes(3)
})

test('the pictures in a markdown text are found once each', () => {
  // The title and the blanks around the address are left out, which makes the first two equal; the
  // third is no web address.
  const text = '![a](https://s.test/1.png "x") ![]( https://s.test/1.png ) ![c](/2.png)'
  expect(extractMarkdownImageUrls(text)).toEqual(['https://s.test/1.png'])
})

test('a picture that a past only names is read back, once for all replays', async () => {
  const readAttachment = vi.fn(async () => ({ ok: true, base64: 'AA', mediaType: 'image/gif' }))
  vi.stubGlobal('window', { api: { sandbox: { readAttachment } } })
  const { hear, reset, turns } = converse({ getSessionKey: () => 'task-1' })
  const content = [{ type: 'image', name: 'a.gif', _meta: { attachmentId: 'x' } }]
  for (let replay = 0; replay < 2; replay++) {
    reset()
    hear(frame('user_message_chunk', { content }, past))
    // The picture is read in the background, so the turn is there before its address.
    await vi.waitFor(() =>
      expect(turns[0]?.userMessage.images?.[0]?.url).toBe('data:image/gif;base64,AA'),
    )
  }
  // A single call for two replays proves that the cache survives `reset`.
  expect(readAttachment.mock.calls).toEqual([[{ attachmentId: 'x', sessionKey: 'task-1' }]])
})
