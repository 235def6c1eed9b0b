import type { ContentBlockMeta } from '../../../../shared/session'

/** A block of a replayed prompt, as whoever sent it left it. */
export interface SourceBlock {
  type?: string
  text?: string
  uri?: string
  data?: string
  mimeType?: string
  name?: string
  size?: number
  _meta?: ContentBlockMeta & { attachmentId?: string }
}

export const readSourceBlocks = (value: unknown): SourceBlock[] =>
  Array.isArray(value) ? value.filter((block) => block && typeof block === 'object') : []

export const nameOfBlock = ({ name, _meta }: SourceBlock): string | undefined =>
  _meta?.filename || _meta?.originalFilename || name || undefined
