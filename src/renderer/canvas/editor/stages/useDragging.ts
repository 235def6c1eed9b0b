import type { BoardNode } from '../../../canvasData/board/types'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard, Point } from '../types'
import { isColumn, STAGE_NODE_PREFIX } from './columnNodes'
import type { Scaffold } from './useScaffold'
import type { StageColumns } from './useStageColumns'

/** A column takes its cards along. */
interface Following {
  column: string
  from: Point
  cards: Map<string, Point>
}

const idsOf = (nodes: { id: string }[]) => nodes.map(({ id }) => id)

/** What moves on the board, and which stage a card belongs to once it has been let go. */
export function useDragging(
  board: EditorBoard,
  flow: BoardFlow,
  columns: StageColumns,
  { placeColumn }: Scaffold,
) {
  const { persist } = board
  let following: Following[] = []

  function settleCard(node: BoardNode): void {
    const { id, position, data } = node
    const stage = columns.isApplied.value ? columns.stageUnder(node) : (data.stage ?? '')
    if (stage !== (data.stage ?? '')) {
      board.updateNodeData(id, { stage })
      persist.markNodeStageDirty(id, stage)
    }
    persist.markNodePositionDirty(id, position.x, position.y)
  }

  function settleColumn({ id, position, data }: BoardNode): void {
    const { width = 0, height = 0 } = data
    placeColumn(id, { ...position, width, height })
  }

  /** Stores where cards and columns have come to lie. Those that followed a column keep their stage. */
  function settle(ids: string[], followers: string[]): void {
    const find = (id: string) => board.findNode(id) ?? []
    for (const { id, position } of followers.flatMap(find))
      persist.markNodePositionDirty(id, position.x, position.y)
    // Columns first: the cards then find them in their new places.
    const moved = ids.filter((id) => !followers.includes(id)).flatMap(find)
    for (const node of moved.filter(isColumn)) settleColumn(node)
    for (const node of moved.filter((one) => !isColumn(one))) settleCard(node)
  }

  function cardsOf(columnId: string): BoardNode[] {
    const column = columns.columns.value.find(
      ({ stage_key }) => STAGE_NODE_PREFIX + stage_key === columnId,
    )
    return column ? board.nodes.value.filter(({ data }) => data.stage === column.stage) : []
  }

  flow.onNodeDragStart(({ nodes }) => {
    const moved = nodes.filter(({ type }) => type === 'container')
    following = moved.map(({ id: column, position: from }) => ({
      column,
      from: { ...from },
      cards: new Map(cardsOf(column).map(({ id, position }) => [id, { ...position }])),
    }))
  })

  flow.onNodeDrag(() => {
    for (const { column, from, cards } of following) {
      const { x, y } = board.findNode(column)!.position
      for (const [id, start] of cards)
        board.moveNode(id, { x: start.x + x - from.x, y: start.y + y - from.y })
    }
  })

  flow.onNodeDragStop(({ nodes }) => {
    const followers = following.flatMap(({ cards }) => [...cards.keys()])
    following = []
    settle(idsOf(nodes), followers)
  })

  return {
    moveSelected(distance: Point): void {
      const selected = board.selectedNodes.value
      const followers = selected.flatMap(({ id }) => cardsOf(id))
      for (const { id, position } of new Set([...selected, ...followers]))
        board.moveNode(id, { x: position.x + distance.x, y: position.y + distance.y })
      settle(idsOf(selected), idsOf(followers))
    },
  }
}
