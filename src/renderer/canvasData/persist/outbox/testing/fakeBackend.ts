import type { HttpRequestParams, HttpResponse } from '../../../../../shared/http'
import type { CanvasEdge, CanvasNode, CanvasUpdate, NodeUpdates } from '../../../records'

export type Weather =
  | 'well'
  | 'slow'
  | 'late'
  | 'away'
  | 'failing'
  | 'losing answers'
  /** Something in front of it answers in its place. */
  | 'hidden'

/** On the way there, and on the way back. */
const LONGEST_MS: Partial<Record<Weather, number>> = { slow: 5_000, late: 40_000 }
const HOST_PATIENCE_MS = 15_000

type Stored<T> = Omit<T, 'id'> & { id: number }
type Request = { node_id: number; ids: number[]; edge_id: number; updates: NodeUpdates }

/** A backend with one canvas, for which the weather may change. */
export function createFakeBackend(random: () => number) {
  let lastId = 0
  const canvas = {
    title: '',
    scaffold_type: '',
    scaffold_layout: '',
    nodes: [] as Stored<CanvasNode>[],
    edges: [] as Stored<CanvasEdge>[],
  }
  const backend = {
    canvas,
    weather: 'well' as Weather,
    /** What changes are answered with. */
    refusal: undefined as { code: number; msg: string } | undefined,
    isDeleted: false,
  }

  function remove(ids: number[]): void {
    const isGone = (id: unknown) => ids.includes(Number(id))
    canvas.nodes = canvas.nodes.filter(({ id }) => !isGone(id))
    canvas.edges = canvas.edges.filter(
      ({ source_node_id: source, target_node_id: target }) => !isGone(source) && !isGone(target),
    )
  }
  const nodeOf = (id: unknown) => canvas.nodes.find((node) => node.id === id)
  const missing = { code: 4241, msg: 'no such card' }

  /** Numbers may be kept less exactly than they were sent. */
  const keep = <T extends { position_x?: number; position_y?: number }>(node: T): T => {
    for (const name of ['position_x', 'position_y'] as const)
      if (node[name] !== undefined) node[name] = Math.fround(node[name])
    return node
  }

  const operations: Record<string, (body: any) => object> = {
    'canvas/get': () => structuredClone(canvas),
    'canvas/update'(body: CanvasUpdate) {
      if (body.has_title) canvas.title = body.title!
      if (body.has_scaffold_type) canvas.scaffold_type = body.scaffold_type!
      if (body.has_scaffold_layout) canvas.scaffold_layout = body.scaffold_layout!
      for (const change of (body.nodes_upsert ?? []).map(keep)) {
        const node = nodeOf(change.id)
        if (node && change.has_position_x) node.position_x = change.position_x!
        if (node && change.has_position_y) node.position_y = change.position_y!
        if (node && change.has_stage) node.stage = change.stage!
      }
      return {}
    },
    'node/create'({ canvas_id: _canvas, ...fields }) {
      const node = keep({ ...fields, id: ++lastId })
      canvas.nodes.push(node)
      return { node: { ...node, id: lastId % 2 ? lastId : String(lastId) } }
    },
    'critique/save'({ result, position_x, position_y }) {
      const card = { node_type: 'ai_card', ...result, position_x, position_y }
      return operations['node/create']!(card)
    },
    'question/save': (body) => operations['critique/save']!(body),
    'node/update'({ node_id, updates }: Request) {
      return nodeOf(node_id) ? Object.assign(nodeOf(node_id)!, updates) && {} : missing
    },
    'node/delete': ({ node_id }: Request) => (remove([node_id]), {}),
    'node/batch_delete': ({ ids }: Request) => (remove(ids), {}),
    'edge/create'({ canvas_id: _canvas, ...fields }) {
      if (!nodeOf(fields.source_node_id) || !nodeOf(fields.target_node_id)) return missing
      canvas.edges.push({ ...fields, id: ++lastId })
      return { edge: { id: String(lastId) } }
    },
    'edge/delete'({ edge_id }: Request) {
      canvas.edges = canvas.edges.filter(({ id }) => id !== edge_id)
      return {}
    },
  }

  const pass = (longest: number) =>
    new Promise((resolve) => setTimeout(resolve, random() * longest))

  async function serve({ url, body }: HttpRequestParams): Promise<HttpResponse> {
    const { pathname } = new URL(url)
    const operation = operations[pathname.replace('/zobrin/canvas/v1/', '')]!
    const { weather } = backend
    const longest = LONGEST_MS[weather] ?? 100
    // What was sent may be carried out long after its page has gone.
    await pass(longest)
    if (weather === 'away') return { status: 500, error: 'fetch failed' }
    if (weather === 'failing' && random() < 0.6) return { status: 503, data: 'unavailable' }
    if (weather === 'hidden')
      return { status: random() < 0.5 ? 403 : 404, data: '<h1>Nothing here</h1>' }
    const answer = body && backend.refusal ? () => backend.refusal! : operation
    const reply = backend.isDeleted
      ? { code: 4240, msg: 'no canvas' }
      : answer(body ? JSON.parse(body) : {})
    await pass(longest)
    if (weather === 'losing answers' && random() < 0.6) return { status: 500, error: 'cut off' }
    if (weather === 'failing' && random() < 0.3) return { status: 502, data: 'bad gateway' }
    return { status: 200, data: { code: 0, msg: '', ...reply } }
  }

  /** As the host answers the page: what it no longer waits for is carried out all the same. */
  const httpRequest = (request: HttpRequestParams): Promise<HttpResponse> =>
    Promise.race([
      serve(request),
      new Promise<HttpResponse>((resolve) =>
        setTimeout(
          () => resolve({ status: 500, error: 'timeout', isLate: true }),
          HOST_PATIENCE_MS,
        ),
      ),
    ])

  async function upload({ name }: { name: string }) {
    await pass(backend.weather === 'slow' ? 20_000 : 300)
    const isThere = backend.weather === 'well' || backend.weather === 'slow'
    return isThere
      ? { success: true, url: `https://storage.test/${name}?e=99999999999` }
      : { success: false, url: '', error: 'fetch failed' }
  }

  return Object.assign(backend, { httpRequest, upload })
}
