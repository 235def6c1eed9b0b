/*
 * Plays the canvas backend in memory: `answer` reads an operation from a request's address and
 * runs it on the nodes and edges that the closure holds. Tests steer it through `trouble`,
 * `refuse` and `isDeleted`, and compare what came of it with `seen`. Each call of
 * `createFakeBackend` begins with an empty board of its own.
 */
import type { HttpRequestParams, HttpResponse } from '../../../../shared/http'
import type { CanvasEdge, CanvasNode, NodeUpsert } from '../../records'

type Trouble = 'none' | 'before' | 'after'

/**
 * Both kinds of loss give this same answer, so a caller can't tell from it whether its change was
 * made.
 */
const NO_ANSWER: HttpResponse = { status: 500, error: 'no answer' }

/** One board behind a network that loses requests and replies. */
export function createFakeBackend() {
  let nodes: CanvasNode[] = []
  let edges: CanvasEdge[] = []
  // Nodes and edges draw from one counter, so their ids never coincide; the first one given is
  // 101.
  let lastId = 100

  const operations: Record<string, (body: any) => object> = {
    'canvas/get': () => structuredClone({ title: 'Board', nodes, edges }),
    'node/create': ({ canvas_id: _canvas, ...node }) => {
      nodes.push({ ...node, id: ++lastId })
      return { node: nodes.at(-1)! }
    },
    'node/update': ({ node_id, updates }) =>
      Object.assign(nodes.find(({ id }) => id === node_id) ?? {}, updates),
    'node/delete': ({ node_id }) => operations['node/batch_delete']!({ ids: [node_id] }),
    'node/batch_delete': ({ ids }) => {
      nodes = nodes.filter(({ id }) => !ids.includes(id))
      // An edge goes with either of its ends: deleting node 101 also removes the edge from 101 to
      // 102, while 102 stays.
      edges = edges.filter(
        ({ source_node_id: source, target_node_id: target }) =>
          !ids.includes(source) && !ids.includes(target),
      )
      return {}
    },
    'edge/create': ({ canvas_id: _canvas, ...edge }) => {
      const hasNode = (end: number) => nodes.some(({ id }) => id === end)
      // `answer` spreads the reply after `code: 0`, so this code replaces the 0 and the refusal
      // arrives with HTTP status 200.
      if (!hasNode(edge.source_node_id) || !hasNode(edge.target_node_id)) return { code: 4241 }
      edges.push({ ...edge, id: ++lastId })
      return { edge: edges.at(-1)! }
    },
    'edge/delete': ({ edge_id }) => {
      edges = edges.filter(({ id }) => id !== edge_id)
      return {}
    },
    'canvas/update': ({ nodes_upsert = [] }: { nodes_upsert?: NodeUpsert[] }) => {
      for (const { id, position_x, position_y } of nodes_upsert)
        Object.assign(nodes.find((node) => node.id === id) ?? {}, { position_x, position_y })
      return {}
    },
  }

  const backend = {
    trouble: (): Trouble => 'none',
    refuse: false,
    isDeleted: false,

    async answer({ url, body }: HttpRequestParams): Promise<HttpResponse> {
      // Asked once on arrival, so a request keeps its fate even if the test changes `trouble`
      // during the waits.
      const trouble = backend.trouble()
      await new Promise((resolve) => setTimeout(resolve, 50))
      if (trouble === 'before') return NO_ANSWER
      if (backend.isDeleted) return { status: 404 }
      if (backend.refuse) return { status: 200, data: { code: 9, msg: 'no' } }
      const operation = /v1\/([\w/]+)/.exec(url)![1]!
      const reply = operations[operation]!(JSON.parse(body ?? '{}'))
      // The change is already made here; with 'after' it stands although the caller is told of a
      // failure.
      await new Promise((resolve) => setTimeout(resolve, 50))
      return trouble === 'after' ? NO_ANSWER : { status: 200, data: { code: 0, ...reply } }
    },

    // Without ids and sorted, so boards compare equal whatever order the requests came in.
    seen: () => ({
      nodes: nodes.map(({ content, position_x }) => `${content} at ${position_x}`).sort(),
      edges: edges
        .map(({ source_node_id, target_node_id }) =>
          [source_node_id, target_node_id]
            .map((end) => nodes.find(({ id }) => id === end)?.content)
            .join(' - '),
        )
        .sort(),
    }),
  }
  return backend
}
