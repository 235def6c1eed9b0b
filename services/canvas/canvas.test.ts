/*
 * Exercises the canvas routes through HTTP on one shared workplace: editing, copying and deleting
 * a board, keeping users apart, and saving cards and sessions. `someone` signs a user in and
 * returns helpers that carry the token. Between tests only the faults are reset and boards stay,
 * so a check on an empty list needs a user who has made none.
 */
import { beforeEach, expect, test } from 'vitest'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const { post, origin } = workplace
beforeEach(() => workplace.faults().reset())

const BASE = '/zobrin/canvas/v1'

/** Somebody who is signed in, with the requests of the canvas family. */
async function someone(phone?: string) {
  const token = await workplace.signIn(phone)
  const ask = async (path: string, data: object) =>
    (await post(`${BASE}/${path}`, data, token)).body
  const read = async (path: string) =>
    (await fetch(`${origin()}${BASE}/${path}`, { headers: { authorization: token } })).json()
  const layOut = async (request: object) =>
    (await post('/control/canvas', { token, ...request })).body.canvasId as number
  return { token, ask, read, layOut }
}

test('a board keeps what was done on it, and a copy has cards and lines of its own', async () => {
  const { ask, read } = await someone('13800000020')
  const { canvas } = await ask('project/create', { title: 'Chairs' })
  const canvas_id = Number(canvas.id)
  const { nodes } = await ask('node/batch_create', {
    canvas_id,
    nodes: ['a', 'b', 'c'].map((content) => ({ node_type: 'user_note', content, position_x: 1 })),
  })
  expect(nodes.map(({ content }: { content: string }) => content)).toEqual(['a', 'b', 'c'])
  // Replies give some ids as text and some as numbers, so they are made numbers before use.
  const [a, b, c] = nodes.map(({ id }: { id: string }) => Number(id))
  const line = (source_node_id: number, target_node_id: number) =>
    ask('edge/create', { canvas_id, source_node_id, target_node_id, edge_type: 'manual' })
  await line(a, b)
  await line(b, c)
  // `thumbnail_url` and `position_y` come without their flags and must be ignored; 12 is below
  // every id given out, so that entry finds no card.
  await ask('canvas/update', {
    canvas_id,
    has_title: true,
    title: 'Stools',
    thumbnail_url: 'unflagged',
    nodes_upsert: [
      { id: a, has_position_x: true, position_x: 7.5, position_y: 9 },
      { id: 12, has_stage: true, stage: 'gone' },
    ],
  })
  await ask('node/update', { canvas_id, node_id: b, updates: { content: 'B', width: '200' } })
  // Takes the line from b to c along, which leaves one line to be copied.
  await ask('node/delete', { canvas_id, node_id: c })
  const copy = await ask('project/copy', { source_canvas_id: canvas.id, title: 'Copy' })
  await ask('project/delete', { id: canvas.id })
  // What follows is read after the restart, so it must have been stored.
  await workplace.restart()

  expect(await read(`canvas/get?canvas_id=${canvas_id}`)).toMatchObject({ code: 4240 })
  const board = await read(`canvas/get?canvas_id=${copy.canvas.id}`)
  expect(board).toMatchObject({ code: 0, title: 'Copy', thumbnail_url: '' })
  expect(board.nodes).toMatchObject([
    { content: 'a', position_x: 7.5 },
    { content: 'B', width: 200 },
  ])
  expect(board.nodes[0]).not.toHaveProperty('position_y')
  expect(board.edges).toHaveLength(1)
  // The copied line has to start at the copied card, not at the deleted original's.
  expect(board.edges[0].source_node_id).toBe(Number(board.nodes[0].id))
  expect((await read('project/list')).list).toMatchObject([{ title: 'Copy' }])
})

test('a board belongs to one user', async () => {
  const owner = await someone()
  const canvas_id = await owner.layOut({ language: 'en' })
  const other = await someone('13800000002')
  // Relies on no test before this one creating a board for the second user.
  expect((await other.read('project/list')).total).toBe(0)
  expect(await other.read(`canvas/get?canvas_id=${canvas_id}`)).toMatchObject({ code: 4240 })
  expect(await other.ask('project/delete', { id: canvas_id })).toMatchObject({ code: 4240 })
  const board = await owner.read(`canvas/get?canvas_id=${canvas_id}`)
  // The counts are those of `sampleCards` and `LINES`, and change with them.
  expect(board.nodes).toHaveLength(10)
  expect(board.edges).toHaveLength(6)
  expect((await fetch(board.nodes[0].image_url)).headers.get('content-type')).toBe('image/jpeg')
})

test('a card of the chat is stored with its kind, and a canvas keeps its first kind of session', async () => {
  const { ask, read } = await someone()
  const canvas_id = Number((await ask('project/create', { title: '' })).canvas.id)
  const result = { title: 'T', content: 'C' }
  const { node } = await ask('critique/save', { canvas_id, result, expert_name: 'Ann', meta: {} })
  // `meta` arrives as JSON text or as an object, depending on the card's id.
  const meta = typeof node.meta === 'string' ? JSON.parse(node.meta) : node.meta
  expect(meta).toEqual({ card_source: 'critique', expert_name: 'Ann' })

  const bind = (runtime_mode: string) =>
    ask('runtime/bind', { canvas_id, sandbox_id: 's', corvale_session_id: 'c', runtime_mode })
  expect(await read(`runtime?canvas_id=${canvas_id}`)).toMatchObject({ corvale_session_id: '' })
  // The second bind writes the session again but must not change the mode, so `local` stays.
  await bind('local')
  await bind('cloud')
  expect(await read(`runtime?canvas_id=${canvas_id}`)).toMatchObject({
    corvale_session_id: 'c',
    runtime_mode: 'local',
  })
  const other = await someone('13800000002')
  expect(await other.read(`runtime?canvas_id=${canvas_id}`)).toMatchObject({ sandbox_id: '' })
})
