import { fileNameOf } from '../../../../shared/artifactPaths'
import { decoded } from '../../../../shared/decoded'
import { t } from '../../../i18n'
import type { MessageContent } from './readContent'

const ATTACHMENT_MARKER = '📎'
const MAX_REFERENCES = 50

/** How a prompt refers to its attachments before it says anything. */
const REFERENCE_FORMS = [
  // A name may hold blanks, so that only its last extension ends it.
  /^@((?:file:\/\/)?📎[^📎]*\.[\p{L}\p{N}]+)/u,
  // Words may follow the signature of an address without a blank.
  /^@(https?:\/\/\S+?[?&]q-signature=[\da-f]+)/,
  /^@(https?:\/\/\S+)/,
  /^@(file:\/\/\/\S+)/,
  // A path in a line of its own may hold blanks, dots before them, and "@" in its names.
  /^@(\/(?:[^\n@]|@(?!\/))*\.[a-z\d]{1,10})(?=\r?\n|$)/i,
  /^@([^\s@]+\.[a-z\d]{1,10})/i,
]

const IMAGE_RE = /\.(?:png|jpe?g|gif|webp|svg|bmp|ico)$/i

function nameOf(path: string): string {
  const segment = fileNameOf(path).replace(ATTACHMENT_MARKER, '')
  return decoded(segment.replace(/^\d{10,}-/, '')) || t('chat.message.fileFallback')
}

function addReference({ images, files }: MessageContent, reference: string): void {
  const path = reference.split('?')[0]!
  const name = nameOf(path)
  if (!IMAGE_RE.test(path)) files.push({ name, filePath: reference })
  else if (!images.some(({ url }) => url === reference)) images.push({ url: reference, name })
}

/** Takes the references off the beginning of a text; a past has its attachments as blocks. */
export function takeLeadingReferences(content: MessageContent, isHistory: boolean): void {
  for (let count = 0; count < MAX_REFERENCES; count++) {
    const reference = REFERENCE_FORMS.map((form) => form.exec(content.text)?.[1]).find(Boolean)
    if (!reference) return
    const rest = content.text.slice(reference.length + 1)
    content.text = isHistory ? rest.replace(/^(?:\r?\n)+/, '') : rest
    if (!isHistory) addReference(content, reference)
  }
}
