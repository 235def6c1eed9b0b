import { unescapeHtml } from './html'

export interface AttachedFile {
  name: string
  content: string
  kind: string
  filePath?: string
}

/** Blocks in the order of their entries; a kind without `read` is only removed from the text. */
const BLOCKS: Array<{ tag: string; kind?: string; read?: 'content' | 'path' | 'name' }> = [
  { tag: 'attached_file', kind: 'file', read: 'content' },
  { tag: 'attached_pdf', kind: 'pdf', read: 'path' },
  { tag: 'attached_docx', kind: 'docx', read: 'path' },
  { tag: 'attached_pptx', kind: 'pptx', read: 'path' },
  { tag: 'attached_skill_package', kind: 'skill', read: 'name' },
  { tag: 'attached_images' },
  { tag: 'attached_video', kind: 'video', read: 'path' },
  { tag: 'attached_audio', kind: 'audio', read: 'path' },
  { tag: 'attached_spreadsheet', kind: 'spreadsheet', read: 'path' },
  { tag: 'attached_generic', kind: 'file', read: 'path' },
]

function attribute(attributes: string, name: string): string {
  const value = new RegExp(`(?:^|\\s)${name}\\s*=\\s*"([^"]*)"`, 'i').exec(attributes)?.[1]
  return unescapeHtml(value)
}

/** Which attributes the opening tag of a block may carry. */
const attributesOf = (read?: string) =>
  read === 'content' ? ' name="[^"]*"' : read ? '(?:\\s[^>]*)?' : ''

/** Takes the attachment blocks out of a message and lists what they stand for. */
export function extractAttachedFiles(text?: string | null) {
  const files: AttachedFile[] = []
  let rest = text ?? ''
  for (const { tag, kind, read } of BLOCKS) {
    const block = new RegExp(
      `<${tag}(${attributesOf(read)})>\\r?\\n?([\\s\\S]*?)\\r?\\n?</${tag}>`,
      'g',
    )
    rest = rest.replace(block, (_, attributes: string, content: string) => {
      const name = attribute(attributes, 'name')
      const filePath = read === 'path' ? attribute(attributes, 'path') : ''
      if (kind && (name || read !== 'path'))
        files.push({
          name,
          content: read === 'content' ? content : '',
          kind,
          ...(filePath && { filePath }),
        })
      return ''
    })
  }
  return { strippedText: rest.replace(/(?:\r?\n){3,}/g, '\n\n').trim(), files }
}
