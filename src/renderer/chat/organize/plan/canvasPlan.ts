/** What a conversation found, in the order in which it is laid out. */
export const MODULE_ORDER = [
  'background',
  'research',
  'people',
  'scenarios',
  'problems',
  'inspirations',
  'strategies',
] as const

export const VALID_EDGE_TYPES = ['sequence', 'cause', 'composition', 'inspiration'] as const

/** A conversation sorted into modules, as an agent writes it into a file of its workspace. */
export interface CanvasPlan {
  /** Titles the canvas that is made from it. */
  fileName: string
  modules: PlanModule[]
}

/** Ids count within their module. */
export interface PlanModule {
  key: (typeof MODULE_ORDER)[number]
  title: string
  cards: PlanCard[]
  images: PlanImage[]
  edges: PlanEdge[]
}

export interface PlanCard {
  id: string
  heading: string
  body: string
}

export interface PlanImage {
  id: string
  /** An address, or a path in the agent's workspace. */
  url: string
  /** How much higher than wide it is, once that is known. */
  shape?: number
  /** Explains the picture. */
  note: PlanCard
}

export interface PlanEdge {
  from: string
  to: string
  type: (typeof VALID_EDGE_TYPES)[number]
}
