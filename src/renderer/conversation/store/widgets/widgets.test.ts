/*
 * Tests widgets from the tool result or streamed text they come in to the file they are saved as.
 * Most tests send frames through a conversation with a stubbed sandbox and then look at the turn's
 * blocks, its artifacts and the calls to writeFile. Saving runs in the background, so tests that
 * look at files wait for the pending writes first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ToolCallBlockRecord } from '../../chatTurn'
import { blocksInShort, converse, frame, past, says, user } from '../testing/conversation'
import { buildWidgetArtifactPath } from './widgetFile'
import { parseWidgetPayload } from './widgetPayload'

const writeFile = vi.fn(async (..._file: string[]) => ({ success: true }) as object)

beforeEach(() => vi.stubGlobal('window', { api: { sandbox: { writeFile } } }))
// Clearing forgets the recorded calls but keeps the default answer, which is success.
afterEach(() => {
  vi.unstubAllGlobals()
  writeFile.mockClear()
})

const parameter = (name: string, value: string) => `<parameter name="${name}">${value}</parameter>`
const invoke = (name: string, ...parameters: string[]) =>
  `<invoke name="${name}">${parameters.join('')}</invoke>`
const CHART = invoke(
  'show_widget',
  parameter('widget_code', '<svg ><g/></svg>'),
  parameter('title', 'Chart'),
)

// With pieces of one letter each mark is split over many pieces; with 1000 the whole text comes as
// one.
test.each([1, 3, 7, 50, 1_000])(
  'drawings in a text leave it, told in pieces of %i letters',
  (size) => {
    const text = `One ${CHART} two </invoke> <invoke> ${invoke('search')}three ${CHART}${CHART} <invoke name="x">`
    const { hear, startTurn } = converse()
    const turn = startTurn('')
    hear(...text.match(new RegExp(`[\\s\\S]{1,${size}}`, 'g'))!.map((piece) => says(piece)))
    // A stray closing tag, an opening without a name and an unfinished invocation stay in the
    // text. The complete search call is cut out as well but leaves no block, so only the three
    // charts follow.
    expect(blocksInShort(turn)).toEqual([
      'text One  two </invoke> <invoke> three  <invoke name="x">',
      ...Array(3).fill('Chart completed'),
    ])
    expect(turn.blocks[1]).toMatchObject({
      kind: 'other',
      widget: { title: 'Chart', widgetCode: '<svg ><g/></svg>', renderMode: 'svg' },
    })
    // The drawing is an SVG, and only widgets in html mode are saved.
    expect(writeFile).not.toHaveBeenCalled()
  },
)

// A JSON list loses its blank and non-text items. Other text is split at commas, the Chinese one
// included. A lone number gives no messages at all.
test.each([
  ['["a"," ",1,"b"]', ['a', 'b']],
  ['a， b,,c', ['a', 'b', 'c']],
  ['7', undefined],
])('the texts %s show while a drawing loads', (messages, expected) => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  const code = parameter('widgetCode', '<svg>')
  hear(says(invoke('show_widget', code, parameter('loading_messages', messages))))
  expect((turn.blocks[1] as ToolCallBlockRecord).widget?.loadingMessages).toEqual(expected)
})

/**
 * The code starts with a space so that the test below can see it trimmed in the saved file.
 */
const result = (fields: object = {}) => ({ title: 'Survey', widget_code: ' <p>A</p>', ...fields })
const shows = (rawOutput: unknown, toolCallId = 'c1') =>
  frame('tool_call', { toolCallId, title: 'Survey', rawOutput }, { toolName: 'show_widget' })

test('an HTML drawing is saved once, as a file of its turn', async () => {
  const { hear, startTurn, waitForWidgetWrites } = converse({ getSessionKey: () => 'task-1' })
  const turn = startTurn('')
  // The same widget comes once as JSON text and once as a record, under two call ids, yet it is
  // written once.
  hear(shows(JSON.stringify(result())), shows(result(), 'c2'))
  await waitForWidgetWrites()
  const path = turn.artifacts[0]!.path
  expect(path).toMatch(/^widgets\/Survey-\w+\.html$/)
  expect(turn.artifacts).toMatchObject([{ operation: 'create', language: 'html' }])
  expect(writeFile.mock.calls).toEqual([[path, '<p>A</p>', 'task-1']])
})

test('a past writes the files of its drawings only where they are missing', async () => {
  // The path is built the way the store builds it, then listed with its /workspace/ prefix, so the
  // two match only after normalizing. "Lost" has the same code but another title, hence another
  // path, and is the one missing.
  const changed = buildWidgetArtifactPath(parseWidgetPayload(result())!)
  const listSandboxFiles = vi.fn(async () => [{ path: `/workspace/${changed}` }])
  vi.stubGlobal('window', { api: { sandbox: { writeFile, listSandboxFiles } } })
  const { hear, waitForWidgetWrites } = converse()
  const tells = (rawOutput: object, toolCallId: string) =>
    frame('tool_call', { toolCallId, title: 'x', rawOutput }, { ...past, toolName: 'show_widget' })
  hear(user('Draw', past), tells(result(), 'c1'), tells(result({ title: 'Lost' }), 'c2'))
  await waitForWidgetWrites()
  expect(writeFile.mock.calls.map(([path]) => path)).toEqual([
    expect.stringMatching(/^widgets\/Lost-/),
  ])
})

test('a drawing that could not be saved is no file, and its next sighting tries again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The first write reports a failure, the second rejects, and the third falls back to the default
  // success. That is why the file counts run 0, 0, 1: each failure takes the artifact away and
  // frees the path for another try.
  writeFile.mockResolvedValueOnce({ success: false, error: 'full' })
  writeFile.mockRejectedValueOnce(new Error('gone'))
  const { hear, startTurn, waitForWidgetWrites } = converse()
  const turn = startTurn('')
  for (const [call, files] of [
    ['c1', 0],
    ['c2', 0],
    ['c3', 1],
  ] as const) {
    hear(shows(result(), call))
    await waitForWidgetWrites()
    expect(turn.artifacts).toHaveLength(files)
  }
})

// In the first row "done" is no JSON, so the search goes on to the nested text of the second item.
// A mode given by the result is trimmed and wins over the one guessed from the code.
test.each([
  ['items', [{ text: 'done' }, { content: { text: JSON.stringify(result()) } }], 'html'],
  ['a mode of its own', result({ render_mode: ' canvas ' }), 'canvas'],
  ['another result', JSON.stringify(result({ type: 'search_result' })), undefined],
  ['a blank drawing', result({ widget_code: ' ' }), undefined],
  ['text that only begins like a record', '{"a"', undefined],
])('of %s', (_name, output, mode) => {
  expect(parseWidgetPayload(output)?.renderMode).toBe(mode)
})

// The code is the same in all three rows, and so is the hash. An empty title falls back to
// "widget", runs of spaces and signs become one hyphen, and 60 letters are cut to 40.
test.each([
  ['', 'abc', 'widgets/widget-7aigaz.html'],
  [' 问卷 / 结果! ', 'abc', 'widgets/问卷-结果-7aigaz.html'],
  ['a'.repeat(60), 'abc', `widgets/${'a'.repeat(40)}-7aigaz.html`],
])('%j with the code %s is kept as %s', (title, widgetCode, path) => {
  expect(buildWidgetArtifactPath({ title, widgetCode, renderMode: 'html' })).toBe(path)
})
