import type { ComputedRef, Ref, ShallowRef } from 'vue'
import type { BoardEdge, BoardNode, BoardNodeData } from '../../canvasData/board/types'
import type { CanvasChatPanel } from '../../canvasData/chat/types'
import type { CanvasPersist } from '../../canvasData/persist/types'

export type EditorTool = 'select' | 'hand' | 'line' | 'framework'

export interface Point {
  x: number
  y: number
}

export interface CardInUse {
  id: string
  use: 'typing' | 'resizing'
}

/** The state that all parts of one editor share; each part is a composable over it. */
export interface EditorBoard {
  canvasId: number
  persist: CanvasPersist
  /** Until then the canvas's own name, stages and cover are unknown, and must not be stored over. */
  isLoaded: Ref<boolean>

  nodes: Readonly<Ref<BoardNode[]>>
  edges: Readonly<Ref<BoardEdge[]>>
  selectedNodes: ComputedRef<BoardNode[]>
  activeTool: Ref<EditorTool>

  /** By its stored or its temporary id. */
  findNode(id: string): BoardNode | undefined
  addNodes(nodes: BoardNode[]): void
  /** Before new cards come, which are then the selected ones. */
  deselect(): void
  removeNodes(ids: string[]): void
  /** Its lines stay; a card that is being dragged or typed into takes the new id afterwards. */
  replaceNodeId(temporaryId: string, id: string): void
  updateNodeData(id: string, data: Partial<BoardNodeData>): void
  /** Shows a card elsewhere; stores nothing. */
  moveNode(id: string, position: Point): void
  /** Set it to have a card's text field open. The card keeps its id meanwhile. */
  cardInUse: Ref<CardInUse | null>

  /** Stage columns don't count. */
  getCardCount(): number
  /** Warns and answers false when the board would hold too many. Ask before adding anything. */
  canAddCards(count?: number): boolean
  /** The stage under the centre of a card of this size; empty outside every column. */
  computeStageForPosition(x: number, y: number, width?: number, height?: number): string
  /** The stage under the point itself. */
  hitStage(point: Point): string
  /** The cards that belong to a stage. */
  getStageMaterials(stageKey: string): BoardNode[]

  /** The board's own point under a point of the screen. */
  toBoardPoint(screen: Point): Point
  getZoom(): number
  /** Moves the view to a place that is told as it lies on the screen. */
  showPlace(place: DOMRect): void
  /** The board's element, by which new cards find the middle of the view. */
  element: Readonly<ShallowRef<HTMLElement | null>>

  /** Nothing while no chat stands beside the board. */
  chatPanel: ShallowRef<CanvasChatPanel | null>
  isChatShown: Ref<boolean>
}
