/*
 * Applies a batch of the board library's changes. Single cards are looked up by id and changed in
 * place, while removals and additions are gathered and applied to the list once at the end.
 */
import type { GraphNode, NodeChange } from '@vue-flow/core'
import type { BoardFlow } from './useBoardFlow'

/** Takes time for what changes alone, where the library's own way looks through every card for each change. */
export function applyNodeChanges(flow: BoardFlow, changes: NodeChange[]): void {
  const added: GraphNode[] = []
  const removed = new Set<string>()
  for (const change of changes) {
    if (change.type === 'add') added.push(change.item)
    else if (change.type === 'remove') removed.add(change.id)
    else {
      const node = flow.findNode(change.id)
      if (!node) continue
      if (change.type === 'select') node.selected = change.selected
      else if (change.type === 'dimensions') node.dimensions = change.dimensions ?? node.dimensions
      else {
        // A change may come without a position: the card then keeps its place.
        node.position = change.position ?? node.position
        node.dragging = change.dragging ?? false
      }
    }
  }
  // One pass serves all removals; without any, the list stays the same array.
  if (removed.size) flow.nodes.value = flow.nodes.value.filter(({ id }) => !removed.has(id))
  // A card whose id is already on the board isn't added twice.
  const unknown = added.filter(({ id }) => !flow.findNode(id))
  if (unknown.length) flow.nodes.value.push(...unknown)
}
