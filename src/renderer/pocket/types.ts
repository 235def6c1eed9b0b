/** A picture that the user saved elsewhere, as the backend lists it. */
export interface InspirationImage {
  image_id: number
  /** May be signed, and then runs out. */
  image_url: string
}

type ByExpert<T> = Record<string, { data_list?: T[] } | undefined>
interface Tip {
  dimension: string
  description: string
}

/** What experts found in a picture. */
export interface InspirationImageDetail {
  /** Freshly signed. */
  image_url?: string
  design_summary?: { title?: string }
  /** "finished" once all of it is there. */
  status?: string
  agent_list?: Array<{ id: number | string; icon: string; name: string }>
  analysis?: ByExpert<Tip> | null
  /** In place of a missing `analysis`. */
  depth_analysis_list?: ByExpert<Tip> | null
  /** Only the first record of each expert counts. */
  inspire?: ByExpert<{ inspire_list?: string[] }> | null
}

/** By the number of the picture. */
export type PocketDetails = Map<number, InspirationImageDetail>

export interface PocketProps {
  /** Distance from the window's right edge, in pixels. */
  rightOffset?: number
  /** On pictures that the page doesn't hold yet. */
  showAddButton?: boolean
  addButtonText?: string
}

export interface PocketEvents {
  /** The picture is marked as added already: a page that fails to take it calls `clearImageAdded`. */
  add: [image: InspirationImage]
  /** The page writes into the data what its drop targets read: `writePocketDrag`. */
  'drag-start': [image: InspirationImage, data: DataTransfer | null]
  close: []
}

/** How a page speaks to the pocket that it hosts, through a template ref. */
export interface PocketHandle {
  close(): void
  /** A picture that isn’t loaded yet shows as added once it is. */
  markImageAdded(id: number): void
  clearImageAdded(id: number): void
  isImageAdded(id: number): boolean
  /** These are the pictures that the page holds, and no others. */
  markAdded(ids: number[]): void
  /** Shared: the page may add what it has read itself. */
  getDetailCache(): PocketDetails
}
