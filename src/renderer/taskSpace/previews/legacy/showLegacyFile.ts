import { decodeText } from '../../../../shared/text/decodeText'
import { isTextFile } from '../../../../shared/text/isTextFile'
import { isRtf, rtfToText } from '../../../../shared/text/rtfToText'
import { renderPreviewText } from '../text/renderPreviewText'
import type { PreviewState } from '../types'
import { extractWordDocText } from '../../../../shared/legacyWord/extractWordDocText'

const OLE_EXTRACT_MAX = 10 * 1024 * 1024
const EXTRACTED = '【提示】旧版 Office 二进制格式，以下为提取的正文内容（不含排版）。'

const startsWith = (bytes: Uint8Array, ...signature: number[]) =>
  signature.every((byte, index) => bytes[index] === byte)

const isPackage = (bytes: Uint8Array) => startsWith(bytes, 0x50, 0x4b, 3, 4)
const isCompoundFile = (bytes: Uint8Array) => startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0)

async function showText(state: PreviewState, path: string, text: string): Promise<void> {
  const pane = state.previewEl!
  if (/^\s*<(?:!doctype|html)\b/i.test(text)) {
    const { renderPreviewHtml } = await import('../html/renderPreviewHtml')
    return renderPreviewHtml(pane, path, text)
  }
  return renderPreviewText(pane, path, [(isRtf(text) && rtfToText(text).trim()) || text])
}

/** Agents name files ".doc" whatever they hold, so the content decides. False when it shows nothing. */
export async function showLegacyFile(
  state: PreviewState,
  path: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<boolean> {
  if (isPackage(bytes)) {
    const { tryRenderPreviewDocx } = await import('../office/renderPreviewDocx')
    return /\.doc$/i.test(path) && tryRenderPreviewDocx(state, path, bytes)
  }
  if (isTextFile(bytes)) {
    await showText(state, path, decodeText(bytes))
    return true
  }
  if (!isCompoundFile(bytes) || bytes.length >= OLE_EXTRACT_MAX) return false
  const text = extractWordDocText(bytes)
  if (text.replace(/\s/g, '').length < 2) return false
  await renderPreviewText(state.previewEl!, path, [`${EXTRACTED}\n\n${text}`])
  return true
}
