/*
 * Writes each edit of a card or line into the pending changes, and hands out promises that are
 * settled when the backend's answer is known or nothing is left to ask. Sending is left to others.
 * Ids of existing records are first followed through `storedIds`, so an editor may go on using an
 * old one.
 */
import { isStoredId } from '../../board/types'
import type { NewPicture, StoredNode } from '../types'
import type { NewCard } from '../../records'
import { dropEdge, dropLinesOf, dropNode, edgeKey, nodeKey, putNode } from './context'
import type { OutboxContext } from './context'
import type { LineEnds, PendingNode } from './types'

/** Notes down what the user does to cards and lines, for the backend to learn. */
export function createEdits(context: OutboxContext) {
  const { changes, answers, unsure, storedIds } = context
  /** What was deleted elsewhere and made anew has got its next one. */
  function idOf(id: string): string {
    // With `temp-1` leading to `12` and `12` to `31`, `temp-1` gives `31`. The chain must not run
    // in a circle.
    const next = storedIds.get(id)
    return next ? idOf(next) : id
  }

  /** Of a card that never came to be nothing can be stored. */
  function editNode(given: string, edit: Partial<PendingNode>): string | undefined {
    const id = idOf(given)
    const pending = changes.nodes.get(id)
    if (pending?.isDeleted || (!pending && !isStoredId(id))) return undefined
    putNode(context, { ...pending, id, ...edit })
    return id
  }

  function removeNode(given: string): Promise<void> {
    const id = idOf(given)
    // Asked for before anything is dropped: `dropNode` confirms this very name, and a promise made
    // after that would stay open.
    const answer = answers.to<void>(`delete ${id}`)
    dropLinesOf(context, id)
    answers.confirm(`update ${id}`)
    // A creation that was sent but not answered may exist by now. It is kept beside the deletion,
    // so that the card can still be recognised on the canvas. A stored card needs the deletion
    // only, and one that was never sent just leaves.
    if (unsure.has(nodeKey(id)))
      putNode(context, { id, creation: changes.nodes.get(id)?.creation, isDeleted: true })
    else if (isStoredId(id)) putNode(context, { id, isDeleted: true })
    else dropNode(context, id)
    return answer
  }

  return {
    idOf,
    editNode,
    addNode(id: string, creation: NewCard, picture?: NewPicture): Promise<StoredNode> {
      if (picture) changes.put('pictures', id, picture.file)
      putNode(context, { id, creation, uploadName: picture?.uploadName })
      return answers.to(`create ${id}`)
    },
    removeNodes(ids: string[]): Promise<unknown> {
      const answer = Promise.all(ids.map(removeNode))
      // Nobody need listen.
      answer.catch(() => {})
      return answer
    },
    connect(id: string, line: LineEnds): Promise<StoredNode> {
      const { source, target, sourceHandle, targetHandle } = line
      // A line drawn to a card that has been stored meanwhile names its stored id at once. Ends
      // that are still temporary are changed later by `adoptNode`.
      const creation = { source: idOf(source), target: idOf(target), sourceHandle, targetHandle }
      changes.put('edges', id, { id, creation })
      return answers.to(`connect ${id}`)
    },
    disconnect(given: string): Promise<void> {
      const id = idOf(given)
      const answer = answers.to<void>(`disconnect ${id}`)
      if (unsure.has(edgeKey(id)))
        changes.put('edges', id, { ...changes.edges.get(id), id, isDeleted: true })
      else if (isStoredId(id)) changes.put('edges', id, { id, isDeleted: true })
      else dropEdge(context, id)
      return answer
    },
  }
}
