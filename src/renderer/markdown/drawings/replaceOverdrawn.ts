import { decodeText } from '../../../shared/text/decodeText'
import { dataUrlToFile } from '../../backend/dataUrls'
import { t } from '../../i18n'
import { parseDrawing } from './drawingIn'
import { isOverdrawn } from './isOverdrawn'

/** A line in the place of a drawing that would hold up the window. */
export async function replaceOverdrawn(base64: string): Promise<string | undefined> {
  const bytes = new Uint8Array(await dataUrlToFile(base64, '', '').arrayBuffer())
  if (!isOverdrawn(parseDrawing(decodeText(bytes)))) return undefined
  return `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="120">
    <text x="50%" y="50%" text-anchor="middle" font-family="sans-serif" fill-opacity=".6">${t('chat.message.drawingTooComplex')}</text>
  </svg>`
}
