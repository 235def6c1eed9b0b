export interface Sheet {
  name: string
  rows: number
  /** Those that show, by their number. */
  columns: number[]
  /** Of each of them, in characters. */
  widths: number[]
}

export interface Cell {
  text: string
  isNumber?: boolean
  columns?: number
  rows?: number
}

/** From the first column to the last; a place that a neighbour covers is left out. */
export type Row = Cell[]

export type SheetRequest =
  | { id: number; type: 'open'; bytes: ArrayBuffer }
  | { id: number; type: 'rows'; sheet: number; from: number; to: number }

export interface SheetReply {
  id: number
  sheets?: Sheet[]
  rows?: Row[]
  error?: string
}
