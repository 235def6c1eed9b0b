/*
 * Turns a plan into elements with places on the board and the edges between them. Modules are
 * sorted by MODULE_ORDER and cut into rows; each is laid out by layoutModule and placed at a
 * running left and top, which grow by its size and a gap.
 */
import { MODULE_ORDER } from '../plan/canvasPlan'
import type { CanvasPlan, PlanEdge, PlanModule } from '../plan/canvasPlan'
import { layoutModule, rowsOf } from './layoutModule'
import type { LayoutElement } from './layoutModule'

const MODULE_GAP_X = 260
const MODULE_GAP_Y = 320

/** Joins the elements themselves, since modules may use the same ids. */
export interface LayoutEdge {
  from: LayoutElement
  to: LayoutElement
  type: PlanEdge['type']
}

export interface PlanLayout {
  elements: LayoutElement[]
  edges: LayoutEdge[]
}

function connect(elements: LayoutElement[], edges: PlanEdge[]): LayoutEdge[] {
  // Looked up within one module, so both ends of an edge must be ids of that module.
  const byId = new Map(elements.map((element) => [element.id, element]))
  return edges.map(({ from, to, type }) => ({ from: byId.get(from)!, to: byId.get(to)!, type }))
}

/** Lays a plan out from the left edge of the board, below `originY`. */
export function layoutCanvasPlan({ modules }: CanvasPlan, originY = 0): PlanLayout {
  const elements: LayoutElement[] = []
  const edges = new Map<PlanModule, LayoutEdge[]>()
  const inOrder = modules.toSorted(
    (one, other) => MODULE_ORDER.indexOf(one.key) - MODULE_ORDER.indexOf(other.key),
  )
  let top = Math.max(0, originY)
  for (const row of rowsOf(inOrder)) {
    let [left, height] = [0, 0]
    for (const module of row) {
      const laidOut = layoutModule(module)
      const placed = laidOut.place(left, top)
      elements.push(...placed)
      edges.set(module, connect(placed, module.edges))
      left += laidOut.width + MODULE_GAP_X
      height = Math.max(height, laidOut.height)
    }
    // The tallest module of a row sets where the next row begins.
    top += height + MODULE_GAP_Y
  }
  // Edges follow the plan's own order of modules, not the sorted one.
  return { elements, edges: modules.flatMap((module) => edges.get(module)!) }
}
