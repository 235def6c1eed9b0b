import { showLegacyFile } from '../legacy/showLegacyFile'
import { isStale } from '../panel'
import { readBytes } from '../source/readBytes'
import type { PreviewState } from '../types'

type Bytes = Uint8Array<ArrayBuffer>
type Attempt = (state: PreviewState, path: string, bytes: Bytes) => Promise<boolean>

const MIB = 1024 * 1024

const showDocument: Attempt = async (...file) =>
  (await import('./renderPreviewDocx')).tryRenderPreviewDocx(...file)
const showSlides: Attempt = async (...file) =>
  (await import('./renderPreviewPptx')).tryRenderPreviewPptxSlides(...file)
const showWorkbook: Attempt = async (...file) =>
  (await import('../sheet/renderPreviewXlsx')).tryRenderPreviewXlsx(...file)
/** The reader takes the bytes to itself, and what it refuses may be a text by that name. */
const showOldWorkbook: Attempt = async (state, path, bytes) =>
  (await showWorkbook(state, path, bytes.slice())) || showLegacyFile(state, path, bytes)

/** Up to which size a kind of file is read, and who draws it. */
const OFFICE_FILES: Record<string, { limit: number; show: Attempt }> = {
  pptx: { limit: 50 * MIB, show: showSlides },
  docx: { limit: 20 * MIB, show: showDocument },
  xlsx: { limit: 20 * MIB, show: showWorkbook },
  xls: { limit: 20 * MIB, show: showOldWorkbook },
  doc: { limit: 20 * MIB, show: showLegacyFile },
}

/** False when the file is no Office file, or none that can be shown. */
export async function showOfficeFile(
  state: PreviewState,
  path: string,
  ext: string,
): Promise<boolean> {
  const kind = Object.hasOwn(OFFICE_FILES, ext) ? OFFICE_FILES[ext] : undefined
  const bytes = kind && (await readBytes(state, path, kind.limit))
  if (isStale(state, path)) return true
  return bytes !== undefined && kind!.show(state, path, bytes)
}
