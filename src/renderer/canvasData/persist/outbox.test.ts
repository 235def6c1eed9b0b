// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { HttpRequestParams } from '../../../shared/http'
import type { BoardEdge, BoardNode } from '../board/types'
import type { Row } from './outbox/rows'
import { stopOutboxes } from './outboxes'
import { createFakeBackend } from './testing/fakeBackend'
import { useCanvasPersist } from './useCanvasPersist'

/** Outlives the page. */
const disk = new Map<string, Row>()
// Vitest lifts this call above the imports, so the factory may touch `disk` only inside the
// functions it returns, which run once the map exists.
vi.mock('./outbox/disk', () => ({
  createDisk: () => ({
    load: async () => [...structuredClone(disk).values()],
    // A copy is kept, as IndexedDB would keep one. Otherwise a row that is changed in memory and
    // never put again would seem to be stored.
    put: (row: Row) => void disk.set(row.key, structuredClone(row)),
    remove: (key: string) => void disk.delete(key),
  }),
  forgetOnDisk: () => disk.clear(),
}))

let backend: ReturnType<typeof createFakeBackend>
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  disk.clear()
  backend = createFakeBackend()
  Object.assign(window, {
    api: {
      httpRequest: (request: HttpRequestParams) => backend.answer(request),
      getAppConfig: async () => ({ apiUrl: 'https://backend.test/zobrin' }),
      getAuthToken: async () => 'user',
      sandbox: { reportBusiness: async () => {} },
    },
  })
})
afterEach(() => {
  stopOutboxes()
  vi.useRealTimers()
})

/** The board as its user sees it, driven as the editor does. */
async function openBoard() {
  // The load is started, the clock pushed on, and only then is the load awaited. Under fake
  // timers, awaiting it first would hang on any timer that it waits for.
  const persist = useCanvasPersist(7)
  const loading = persist.loadCanvas()
  await vi.advanceTimersByTimeAsync(2_000)
  const loaded = await loading
  const nodes = new Map(loaded.nodes.map((node) => [node.id, node]))
  const edges = new Map(loaded.edges.map((edge) => [edge.id, edge]))
  // Cards and lines report here alike, so the temporary id is looked up in both maps. A card that
  // gets its stored id must take the ends of its lines along, or `seen` would no longer find the
  // text at those ends.
  persist.onStored((temporaryId, { id }) => {
    const node = nodes.get(temporaryId)
    if (node) {
      nodes.delete(temporaryId)
      nodes.set(id, { ...node, id })
      for (const edge of edges.values()) {
        if (edge.source === temporaryId) edge.source = id
        if (edge.target === temporaryId) edge.target = id
      }
    }
    const edge = edges.get(temporaryId)
    if (edge) {
      edges.delete(temporaryId)
      edges.set(id, { ...edge, id })
    }
  })
  return { persist, nodes, edges }
}

type Board = Awaited<ReturnType<typeof openBoard>>

/**
 * Shared by cards and lines and never set back, so a temporary id is not used twice, even after
 * the board was opened again.
 */
let count = 0

/**
 * The id takes the count before it grows and the place the count after: the first note is
 * `temp-note-0` at x 1. Each new note thus has a place of its own.
 */
function addNote({ persist, nodes }: Board, content: string): string {
  const id = `temp-note-${count++}`
  const node = { node_type: 'user_note' as const, content, position_x: count, position_y: 0 }
  nodes.set(id, { id, type: 'note', position: { x: count, y: 0 }, data: { content } })
  // A refused card leaves the board. Once it has its stored id, this temporary one is no longer in
  // the map and the deletion would do nothing.
  persist.persistCreateNode(id, node).catch(() => nodes.delete(id))
  return id
}

function move({ persist, nodes }: Board, id: string, x: number): void {
  nodes.get(id)!.position = { x, y: 1 }
  persist.markNodePositionDirty(id, x, 1)
}

function write({ persist, nodes }: Board, id: string, content: string): void {
  nodes.get(id)!.data.content = content
  persist.persistNodeUpdates(id, { content })
}

/** One line for each pair. */
function join({ persist, edges }: Board, source: string, target: string): void {
  // Direction counts: a line from A to B does not keep one from B to A from being drawn.
  const isThere = (edge: BoardEdge) => edge.source === source && edge.target === target
  if ([...edges.values()].some(isThere)) return
  const id = `e-${count++}`
  const edge: BoardEdge = {
    id,
    source,
    target,
    sourceHandle: null,
    targetHandle: null,
    type: 'default',
    animated: false,
  }
  edges.set(id, edge)
  persist.persistCreateEdge(id, edge)
}

function remove({ persist, nodes, edges }: Board, id: string): void {
  // The lines leave the board here, but only the card's deletion is handed on: its lines are
  // expected to go with it on the other side too.
  nodes.delete(id)
  for (const [key, { source, target }] of edges)
    if (source === id || target === id) edges.delete(key)
  persist.persistDeleteNode(id)
}

/**
 * Ids are left out, since a card may still have its temporary one here, and the list is sorted
 * because the order of cards may differ between board and backend.
 */
const describeNodes = (nodes: Iterable<BoardNode>) =>
  [...nodes].map(({ position, data }) => `${data.content} at ${position.x}`).sort()

const seen = ({ nodes, edges }: Board) => ({
  nodes: describeNodes(nodes.values()),
  edges: [...edges.values()]
    .map(({ source, target }) =>
      [source, target].map((end) => nodes.get(end)?.data.content).join(' - '),
    )
    .sort(),
})

// All four changes are made before the clock moves, so they name the card by its temporary id and
// have to reach the backend under its stored one.
test('what was done to a card while its creation ran follows it', async () => {
  const board = await openBoard()
  const id = addNote(board, '')
  write(board, id, 'typed at once')
  move(board, id, 40)
  join(board, id, addNote(board, 'other'))
  await vi.advanceTimersByTimeAsync(3_000)
  expect(backend.seen()).toEqual(seen(board))
  expect(backend.seen().edges).toEqual(['typed at once - other'])
  expect(disk.size).toBe(0)
})

test('a refusal ends the change, and a deleted canvas all that waits for it', async () => {
  const board = await openBoard()
  backend.refuse = true
  addNote(board, 'refused')
  await vi.advanceTimersByTimeAsync(3_000)
  expect(board.nodes.size).toBe(0)
  backend.refuse = false
  backend.isDeleted = true
  addNote(board, 'late')
  await vi.advanceTimersByTimeAsync(3_000)
  expect(disk.size).toBe(0)
})

/** The same numbers in each run. */
function createDice(seed: number) {
  // The product stays below 2^53, so it is exact. A start between 1 and 2,147,483,646 never leads
  // to 0, where the dice would stick. For seed 1 the test starts at 7,919; the first throw makes
  // that 382,258,049, and `roll(10)` gives 9.
  let state = seed
  return (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
}

test.each(Array.from({ length: 60 }, (_, seed) => seed + 1))(
  'nothing is lost and nothing is there twice, whatever fails (%i)',
  async (seed) => {
    const roll = createDice(seed * 7919)
    const pick = (list: string[]) => list[roll(list.length)]!
    let board = await openBoard()
    // Two of the four sides are `none`, so about half of the throws bring no trouble. The requests
    // throw the same dice as the steps, so a change in when requests go out also changes the steps
    // that follow.
    backend.trouble = () => (['none', 'none', 'before', 'after'] as const)[roll(4)]!
    for (let step = 0; step < 60; step++) {
      // With fewer than two cards a note is added whatever was thrown. So `pick` never gets an
      // empty list, and the first and last card that `join` takes are two different ones.
      const ids = [...board.nodes.keys()]
      const action = roll(10)
      if (ids.length < 2 || action < 3) addNote(board, `note ${step}`)
      else if (action < 5) move(board, pick(ids), 1_000 + step)
      else if (action < 7) write(board, pick(ids), `text ${step}`)
      else if (action === 7) remove(board, pick(ids))
      else if (action === 8) join(board, ids[0]!, ids.at(-1)!)
      else {
        // The program is killed, and the board opened again.
        const before = seen(board)
        // `disk` is not cleared, so the new board has to show what the backend holds together with
        // what still waited when the old one stopped.
        stopOutboxes()
        backend.trouble = () => 'none'
        // What was on its way has arrived by then, or never will.
        await vi.advanceTimersByTimeAsync(200)
        board = await openBoard()
        expect(seen(board)).toEqual(before)
        backend.trouble = () => (['none', 'none', 'before', 'after'] as const)[roll(4)]!
      }
      // From 0 to 1,499 ms, so changes come both in quick succession and after longer pauses.
      await vi.advanceTimersByTimeAsync(roll(1_500))
    }
    backend.trouble = () => 'none'
    // More than twice the longest retry interval in `failures.ts` (60,000 ms), so that changes
    // held back by many failures get their turn too.
    await vi.advanceTimersByTimeAsync(130_000)
    expect(backend.seen()).toEqual(seen(board))
    // Comparing the rows instead of their number shows in a failure which ones were left.
    expect([...disk.values()]).toEqual([])
  },
)
