/** One block of a prompt or of a user's message. */
export type ContentBlock = TextBlock | ImageBlock | ResourceLinkBlock

export interface TextBlock {
  type: 'text'
  text: string
  _meta?: ContentBlockMeta
}

export interface ImageBlock {
  type: 'image'
  /** A web or file address, or empty when `data` holds the image. */
  uri?: string
  data?: string
  mimeType?: string
  name?: string
  _meta?: ContentBlockMeta
}

export interface ResourceLinkBlock {
  type: 'resource_link'
  uri: string
  name: string
  title?: string
  mimeType?: string
  _meta?: ContentBlockMeta
}

export interface ContentBlockMeta {
  displayAsContext?: boolean
  displayAsPhrase?: boolean
  icon?: 'image' | 'file'
  filename?: string
  originalFilename?: string
  size?: number
  blockId?: string
  blockStatus?: string
  timestamp?: number
  cacheKey?: string
  'spindrel-ext'?: { model: string; mode: string }
  [field: string]: unknown
}
