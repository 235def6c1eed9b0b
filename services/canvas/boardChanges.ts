/*
 * Edits the cards and lines of stored boards. The adding functions reserve ids first and then
 * write within `store.change`; the others alter the object they are handed and leave saving to the
 * caller.
 */
import type { CanvasStore, StoredCanvas, StoredEdge, StoredNode } from './canvasStore'

type Fields = Record<string, unknown>

/** Everything but what names the canvas and the record itself. */
function fieldsOf({ canvas_id: _canvas, id: _id, ...fields }: Fields): Fields {
  return fields
}

export function addNodes(store: CanvasStore, canvasId: number, given: Fields[]): StoredNode[] {
  // Reserves a whole block: for three cards and `first` 1001 the ids are 1001 to 1003, in the
  // order given.
  const first = store.nextId(given.length)
  const nodes = given.map((one, index) => ({ ...fieldsOf(one), id: first + index }))
  store.change(canvasId, (canvas) => canvas.nodes.push(...nodes))
  return nodes
}

/** Lines need both their ends. */
export function addEdges(
  store: CanvasStore,
  canvasId: number,
  given: Fields[],
): (StoredEdge | undefined)[] {
  // A refused line leaves its reserved id unused, and `undefined` keeps its place so that results
  // match `given` by index.
  const first = store.nextId(given.length)
  return store.change(canvasId, ({ nodes, edges }) => {
    const known = new Set(nodes.map(({ id }) => id))
    return given.map((one, index) => {
      // Ids may arrive as text, while `known` holds numbers; a missing end becomes NaN and is
      // refused.
      const [source, target] = [Number(one.source_node_id), Number(one.target_node_id)]
      if (!known.has(source) || !known.has(target)) return undefined
      const ends = { source_node_id: source, target_node_id: target }
      const edge = { ...fieldsOf(one), ...ends, id: first + index }
      edges.push(edge)
      return edge
    })
  })
}

/** A card takes its lines along. */
export function removeNodes(canvas: StoredCanvas, ids: number[]): void {
  // `ids` must be numbers, since `includes` does not match 5 with '5'.
  canvas.nodes = canvas.nodes.filter(({ id }) => !ids.includes(id))
  canvas.edges = canvas.edges.filter(
    ({ source_node_id: source, target_node_id: target }) =>
      !ids.includes(source) && !ids.includes(target),
  )
}

/** Each field counts only when its flag is true. */
export function takeFlagged(target: Fields, change: Fields, names: Record<string, string>): void {
  for (const [flag, name] of Object.entries(names))
    if (change[flag] === true) target[name] = change[name]
}

const NUMBERS = new Set(['width', 'height', 'position_x', 'position_y', 'scale'])

/** All values of a card's own edits come as text. */
export function applyUpdates(node: StoredNode, updates: Record<string, string>): void {
  for (const [name, value] of Object.entries(updates))
    if (name !== 'id') node[name] = NUMBERS.has(name) ? Number(value) : value
}
