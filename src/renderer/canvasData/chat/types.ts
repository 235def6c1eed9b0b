import type { Ref } from 'vue'
import type { BoardNode } from '../board/types'
import type { StoredNode } from '../persist/types'
import type { NewCard, QuestionItem } from '../records'

export type CardSource = 'critique' | 'question'

/** The drag data of a card that leaves the chat, as JSON text. */
export const CARD_DRAG_TYPE = 'application/x-canvas-card'

/** Most fields stand under two names with the same value. */
export interface SaveCardInput {
  kind: CardSource
  card_source: CardSource
  title: string
  content: string
  expertName?: string
  expert_name?: string
  expertId?: string | number
  expert_id?: string | number
  expertIcon?: string
  expert_icon?: string
  expertRole?: string
  expert_role?: string
  cardStage?: string
  card_stage?: string
  sourceImages?: string[]
  source_images?: string[]
  questionItems?: QuestionItem[]
  question_items?: QuestionItem[]
}

/** A critique that nobody signs can't be saved. */
interface NeedsExpert {
  __needExpert: true
}

/** A board node that the chat's agent is to look at. */
export interface CanvasMaterial {
  id: string
  type: string
  title: string
  imageUrl: string
  imageId?: string
  stage?: string
  content?: string
  cardSource?: CardSource
}

export interface StageMeta {
  label: string
  tag: string
  prompt: string
}

/** What the editor uses of the chat beside its board. */
export interface CanvasChat {
  chatVisible: Ref<boolean>
  isStreaming: Readonly<Ref<boolean>>
  activeStage: Readonly<Ref<string>>
  stageMeta: Readonly<Ref<StageMeta | null>>
  /** Does nothing while a start runs, or once one has succeeded. */
  initSession(): Promise<unknown>
  /** Empty text clears the stage and the materials that came with it. */
  setActiveStage(stageKey: string): void
  autoLoadStageMaterials(stageKey: string, nodes: BoardNode[]): void
  /** A material that is there already is not added again. */
  addMaterial(material: CanvasMaterial): boolean
  /** Completes a card of the chat, and hands it to whoever puts it on the board and stores it. */
  saveCardToCanvas(
    card: SaveCardInput,
    x: number,
    y: number,
    store: (card: NewCard) => Promise<StoredNode>,
  ): NeedsExpert | undefined
  handleAbort(): Promise<void>
}

/** What the chat's panel shows to the editor that hosts it. */
export interface CanvasChatPanel {
  chat: CanvasChat
  /** In pixels, between 320 and 560. */
  panelWidth: number
}
