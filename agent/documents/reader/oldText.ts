import { extractWordDocText } from '../../../src/shared/legacyWord/extractWordDocText'
import { decodeText } from '../../../src/shared/text/decodeText'
import { isRtf, rtfToText } from '../../../src/shared/text/rtfToText'

/** The text of an older Word document, or of a web page, RTF or plain text by the name of a document. */
export function oldText(bytes: Uint8Array, format: string): string {
  const text = extractWordDocText(bytes) || decodeText(bytes)
  if (isRtf(text)) return rtfToText(text).trim()
  if (!text.includes('\0')) return text
  throw new Error(
    `It has a password or an old format. Ask the user to save it as ${format}, without a password`,
  )
}
