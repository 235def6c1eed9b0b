export interface HighlightRequest {
  id: number
  code: string
  language: string
  /** Where the markup is cut, counted in characters of the code. */
  cuts: number[]
}

export interface HighlightReply {
  id: number
  /** A piece more than there are cuts; nothing for a language that is not known. */
  pieces?: string[]
}
