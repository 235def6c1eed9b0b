// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { i18n } from '../../../i18n'
import type { CanvasPlan } from '../plan/canvasPlan'
import { layoutCanvasPlan } from './layoutCanvasPlan'
import { estimateNoteHeight } from './layoutModule'
import { parseCanvasPlan } from '../plan/parseCanvasPlan'
import { pickEdgeHandles, renderPlanToCanvas } from './renderPlanToCanvas'

/**
 * vi.mock is hoisted above the imports, so the functions its factory uses must be hoisted too.
 */
const { batchCreateNodes, batchCreateEdges } = vi.hoisted(() => ({
  batchCreateNodes: vi.fn(),
  batchCreateEdges: vi.fn(),
}))
vi.mock('../../../canvasData/canvasRequests', () => ({ batchCreateNodes, batchCreateEdges }))

// The locale decides the fallback title of a picture, and the reset drops calls and answers of
// earlier tests.
beforeEach(() => {
  i18n.global.locale.value = 'en-US'
  batchCreateNodes.mockReset()
  batchCreateEdges.mockReset()
})

/**
 * The default body takes one line but is given the minimum of two: 40 + 24 + 2 * 20 = 104, the
 * height of most cards below.
 */
const card = (id: unknown, body: unknown = 'text') => ({ id, heading: `H${id}`, body })
const edge = (from: string, to: string, type = 'cause') => ({ from, to, type })
const MODULE = { key: 'people', title: ' Users ', cards: [card('a'), card('b')] }

/**
 * The plans below leave out cards, images or edges, which the layout reads without a check; the
 * parser fills them in.
 */
const read = (plan: object): CanvasPlan => {
  const outcome = parseCanvasPlan(JSON.stringify(plan))
  if (outcome.status !== 'success') throw new Error(JSON.stringify(outcome))
  return outcome.plan
}

test('what can not be laid out is left out, and texts stay whole', () => {
  // The comma after the last module isn't valid JSON and has to be tolerated, while the same comma
  // and bracket inside the body of card a must survive. Dropped are the numeric id, the blank
  // body, the picture without a note, and the edges that lead to a dropped card, to their own
  // start or have an unknown type.
  const outcome = parseCanvasPlan(
    `{"fileName": " ", "modules": [${JSON.stringify({
      ...MODULE,
      cards: [card('a', 'one, two, ]'), card(1), card('b', ' '), card('c')],
      images: [
        { id: 'i', url: 'x.png', note: card('n') },
        { id: 'j', url: 'y.png' },
      ],
      edges: [edge('a', 'n'), edge('a', 'b'), edge('a', 'a'), edge('c', 'i', 'other')],
    })},]}`,
  )
  expect(outcome).toMatchObject({
    plan: {
      fileName: '前期调研画布',
      modules: [
        {
          title: 'Users',
          cards: [{ id: 'a', body: 'one, two, ]' }, { id: 'c' }],
          images: [{ id: 'i' }],
          edges: [{ from: 'a', to: 'n' }],
        },
      ],
    },
  })
})

test('modules lie in rows of three, in the order of the design process', () => {
  const cards = ['a', 'b', 'c', 'd'].map((id) => card(id))
  const note = { ...card('n', 'x'.repeat(100)), heading: '' }
  const images = [{ id: 'i', url: 'x.png', note }]
  const { elements } = layoutCanvasPlan(
    read({
      modules: [
        { key: 'strategies', cards: [card('s')] },
        { key: 'problems', images },
        { key: 'research', cards: [card('r')] },
        { key: 'background', cards },
      ],
    }),
    500,
  )
  // Three columns of 220 with gaps of 64 make the first module 788 wide, so the next starts at 788
  // + 260 = 1048. That one has the title's width of 300, hence 1608. Card d begins a second row at
  // 116 + 104 + 64 = 284 and ends at 388, the greatest height in the row, so the fourth module
  // starts at 388 + 320 = 708.
  expect(elements.map(({ id, x, y, height }) => [id, x, y - 500, height])).toEqual([
    ['module-title-background', 0, 0, 52],
    ['a', 0, 116, 104],
    ['b', 284, 116, 104],
    ['c', 568, 116, 104],
    ['d', 0, 284, 104],
    ['module-title-research', 1048, 0, 52],
    ['r', 1048, 116, 104],
    ['module-title-problems', 1608, 0, 52],
    ['i', 1608, 116, 160],
    ['n', 1892, 116, 204],
    ['module-title-strategies', 0, 708, 52],
    ['s', 0, 824, 104],
  ])
  expect(elements.find(({ id }) => id === 'i')!.title).toBe('Inspiration')
})

test('a text takes a line for each that it breaks into', () => {
  // With 16 characters to a line, 48 take three lines. The empty line in the second text counts as
  // one, which makes four, and the single letter gets the minimum of two.
  const heights = ['x'.repeat(48), 'a\nb\n\nc', 'a'].map(estimateNoteHeight)
  expect(heights).toEqual([124, 144, 104])
})

test('an upright picture takes the room that it needs', () => {
  const images = ['i', 'j', 'k', 'l'].map((id) => ({ id, url: 'x.png', note: card(`${id}n`) }))
  const plan = read({ modules: [{ key: 'inspirations', images }] })
  // Shape is height divided by width: 220 * 2 + 42 for the caption gives 482. The second row
  // therefore starts at 116 + 482 + 64 = 662.
  plan.modules[0]!.images[1]!.shape = 2
  const { elements } = layoutCanvasPlan(plan)
  const [picture, note] = ['j', 'jn'].map((id) => elements.find((one) => one.id === id)!)
  expect(pickEdgeHandles(picture!, note!).source_handle).toBe('right')
  const heights = elements
    .filter(({ kind }) => kind === 'image')
    .map(({ y, height }) => [y, height])
  expect(heights).toEqual([
    [116, 160],
    [116, 482],
    [116, 160],
    [662, 160],
  ])
})

test('lines join the cards of their own module, as far as these were created', async () => {
  const edges = [edge('a', 'b')]
  const lost = { key: 'problems', cards: [card('a'), card('lost')], edges: [edge('a', 'lost')] }
  const layout = layoutCanvasPlan(
    read({ modules: [{ ...MODULE, edges }, { ...MODULE, edges: [edge('b', 'a')] }, lost] }),
  )
  // Answers for all nodes but the last, which is the card named lost, with ids counted from 1 in
  // the order of the request.
  batchCreateNodes.mockImplementation(async (_, nodes: object[]) => ({
    nodes: nodes.slice(0, -1).map((_node, index) => ({ id: String(index + 1) })),
  }))
  // Three modules of a title and two cards make nine nodes, of which eight get an id; the edge to
  // the lost card is left out.
  expect(await renderPlanToCanvas(7, layout)).toEqual({ nodeCount: 8, edgeCount: 2 })
  expect(batchCreateNodes.mock.lastCall![1].slice(0, 2)).toMatchObject([
    { node_type: 'user_note', title: 'Users', content: 'Users' },
    { node_type: 'user_note', title: 'Ha', content: 'Ha\ntext' },
  ])
  const line = { edge_type: 'auto', source_handle: 'right', target_handle: 'left' }
  // Both modules use the ids a and b, yet each line stays within its own: 2 to 3 in the first, 6
  // to 5 in the second, where it runs leftwards and so swaps the handles.
  expect(batchCreateEdges).toHaveBeenCalledExactlyOnceWith(7, [
    { ...line, source_node_id: 2, target_node_id: 3 },
    {
      ...line,
      source_node_id: 6,
      target_node_id: 5,
      source_handle: 'left',
      target_handle: 'right',
    },
  ])
})
