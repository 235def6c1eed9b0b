/*
 * Serves projects, boards, cards and lines over HTTP. A first middleware puts the user and the
 * request's fields into the context; `ofCanvas` then finds the named canvas among that user's own
 * and hands it on as `project`. The handlers work through `store` and the functions of
 * `boardChanges`, and a missing canvas or card is reported by `code` in an ordinary reply.
 */
import { Hono } from 'hono'
import type { Context } from 'hono'
import { createMiddleware } from 'hono/factory'
import type { Accounts } from '../accounts'
import { addEdges, addNodes, applyUpdates, removeNodes, takeFlagged } from './boardChanges'
import type { CanvasStore, Project, StoredNode } from './canvasStore'
import { copyBoard } from './copyBoard'

const BASE = '/zobrin/canvas/v1'
const CANVAS_NOT_FOUND = { code: 4240, msg: '画布不存在' }

/**
 * `userId` and `body` are there for each route below, `project` only behind `ofCanvas`.
 */
type Env = { Variables: { userId: string; body: Record<string, any>; project: Project } }

/** Ids are text in some replies and numbers in others, as 64-bit integers go. */
const describeNode = ({ id, meta, ...node }: StoredNode) => ({
  ...node,
  id: id % 2 ? String(id) : id,
  meta: id % 2 && meta ? JSON.stringify(meta) : (meta ?? ''),
})

/** Boards with their cards and lines. What a reply holds stands beside its `code`. */
export function canvasRoutes(accounts: Accounts, store: CanvasStore) {
  const app = new Hono<Env>()
  const ok = (c: Context, fields: object = {}) => c.json({ code: 0, msg: '', ...fields })

  // Must be registered before the routes, since Hono runs handlers in the order they were added.
  app.use(
    `${BASE}/*`,
    createMiddleware<Env>(async (c, next) => {
      c.set('userId', accounts.userOf(c.req.header('authorization'))!.userId)
      // Reading the query into `body` lets `ofCanvas` find the canvas id the same way for GET and
      // POST.
      c.set('body', c.req.method === 'POST' ? await c.req.json() : c.req.query())
      await next()
    }),
  )

  /** Passes only requests about a canvas of the user's own. */
  const ofCanvas = (name: string, isChange = true) =>
    createMiddleware<Env>(async (c, next) => {
      // Another user's canvas and one that does not exist get the same reply, so the caller cannot
      // tell them apart.
      const project = store.find(c.get('userId'), c.get('body')[name])
      if (!project) return c.json(CANVAS_NOT_FOUND)
      c.set('project', project)
      await next()
      // Runs after the handler. The project is looked up again because the handler may have
      // deleted it; a GET, or a route with `isChange` false, leaves the time of change alone.
      if (isChange && c.req.method === 'POST' && store.find(c.get('userId'), project.id))
        store.touch(project)
    })

  const describeProject = ({ id, title, updatedAt }: Project) => ({
    id: String(id),
    title,
    thumbnail_url: store.read(id).thumbnail_url,
    updated_at: new Date(updatedAt).toISOString(),
  })

  app.get(`${BASE}/project/list`, (c) => {
    const { page = '1', page_size: size = '20', keyword = '', sort_by: order } = c.req.query()
    // `filter` yields a new array, so sorting does not reorder what is stored.
    const found = store
      .projectsOf(c.get('userId'))
      .filter(({ title }) => title.toLowerCase().includes(keyword.trim().toLowerCase()))
      .sort((one, other) =>
        order === '2'
          ? one.title.localeCompare(other.title, 'zh')
          : other.updatedAt - one.updatedAt,
      )
    // Page 2 of size 20 starts at 20 and takes entries 20 to 39; `total` counts all matches, not
    // just the page.
    const start = (Number(page) - 1) * Number(size)
    const list = found.slice(start, start + Number(size)).map(describeProject)
    return ok(c, { list, total: found.length })
  })
  app.post(`${BASE}/project/create`, (c) =>
    ok(c, { canvas: describeProject(store.create(c.get('userId'), c.get('body').title)) }),
  )
  app.post(`${BASE}/project/update`, ofCanvas('id'), (c) => {
    store.touch(c.get('project'), { title: c.get('body').title })
    return ok(c)
  })
  app.post(`${BASE}/project/delete`, ofCanvas('id'), (c) => {
    store.remove(c.get('project'))
    return ok(c)
  })
  // Copying leaves the source unchanged, hence `false`: its time of change stays as it was.
  app.post(`${BASE}/project/copy`, ofCanvas('source_canvas_id', false), (c) => {
    const copy = store.create(c.get('userId'), c.get('body').title)
    copyBoard(store, c.get('project').id, copy.id)
    return ok(c, { canvas: describeProject(copy) })
  })

  app.get(`${BASE}/canvas/get`, ofCanvas('canvas_id'), (c) => {
    const { id, title } = c.get('project')
    const { nodes, ...canvas } = store.read(id)
    // Card 1001 goes out with id '1001' and its `meta` as JSON text, card 1002 with a plain number
    // and an object.
    return ok(c, { title, viewport: '', ...canvas, nodes: nodes.map(describeNode) })
  })
  app.post(`${BASE}/canvas/update`, ofCanvas('canvas_id'), (c) => {
    const [project, body] = [c.get('project'), c.get('body')]
    // Sets the title on the project object itself; the index goes through `change` only when
    // `ofCanvas` touches the project afterwards.
    takeFlagged(project as object as Record<string, unknown>, body, { has_title: 'title' })
    store.change(project.id, (canvas) => {
      takeFlagged(canvas as object as Record<string, unknown>, body, {
        has_thumbnail: 'thumbnail_url',
        has_scaffold_type: 'scaffold_type',
        has_scaffold_layout: 'scaffold_layout',
      })
      for (const change of body.nodes_upsert ?? []) {
        // Despite the field's name nothing is inserted: a card that is not on the board is
        // skipped.
        const node = canvas.nodes.find(({ id }) => id === Number(change.id))
        if (node)
          takeFlagged(node, change, {
            has_position_x: 'position_x',
            has_position_y: 'position_y',
            has_stage: 'stage',
          })
      }
    })
    return ok(c)
  })

  app.post(`${BASE}/node/create`, ofCanvas('canvas_id'), (c) => {
    const [node] = addNodes(store, c.get('project').id, [c.get('body')])
    return ok(c, { node: describeNode(node!) })
  })
  app.post(`${BASE}/node/batch_create`, ofCanvas('canvas_id'), (c) => {
    const nodes = addNodes(store, c.get('project').id, c.get('body').nodes)
    return ok(c, { nodes: nodes.map(describeNode) })
  })
  app.post(`${BASE}/node/update`, ofCanvas('canvas_id'), (c) => {
    const { node_id, updates } = c.get('body')
    // `change` hands back what the callback returns, here the reply.
    return store.change(c.get('project').id, ({ nodes }) => {
      const node = nodes.find(({ id }) => id === Number(node_id))
      if (!node) return c.json({ code: 4241, msg: '节点不存在' })
      applyUpdates(node, updates)
      return ok(c)
    })
  })
  app.post(`${BASE}/node/delete`, ofCanvas('canvas_id'), (c) => {
    store.change(c.get('project').id, (canvas) =>
      removeNodes(canvas, [Number(c.get('body').node_id)]),
    )
    return ok(c)
  })
  app.post(`${BASE}/node/batch_delete`, ofCanvas('canvas_id'), (c) => {
    // `removeNodes` compares strictly, and the ids may be text.
    const ids = c.get('body').ids.map(Number)
    store.change(c.get('project').id, (canvas) => removeNodes(canvas, ids))
    return ok(c)
  })

  app.post(`${BASE}/edge/create`, ofCanvas('canvas_id'), (c) => {
    const [edge] = addEdges(store, c.get('project').id, [c.get('body')])
    return edge ? ok(c, { edge }) : c.json({ code: 4241, msg: '节点不存在' })
  })
  // Lines lacking an end are dropped, so the reply can hold fewer lines than were sent.
  app.post(`${BASE}/edge/batch_create`, ofCanvas('canvas_id'), (c) =>
    ok(c, { edges: addEdges(store, c.get('project').id, c.get('body').edges).filter(Boolean) }),
  )
  app.post(`${BASE}/edge/delete`, ofCanvas('canvas_id'), (c) => {
    store.change(c.get('project').id, (canvas) => {
      canvas.edges = canvas.edges.filter(({ id }) => id !== Number(c.get('body').edge_id))
    })
    return ok(c)
  })

  for (const kind of ['critique', 'question'] as const)
    app.post(`${BASE}/${kind}/save`, ofCanvas('canvas_id'), (c) => {
      const { result, meta, position_x, position_y, width, expert_name } = c.get('body')
      // `result` may replace `node_type`, but place and width come from the request itself;
      // `card_source` stands last so that `meta` cannot override it.
      const card = {
        node_type: 'ai_card',
        ...result,
        position_x,
        position_y,
        width,
        meta: { ...meta, ...(expert_name && { expert_name }), card_source: kind },
      }
      const [node] = addNodes(store, c.get('project').id, [card])
      return ok(c, { node: describeNode(node!) })
    })
  return app
}
