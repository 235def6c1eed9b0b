import { repackWithin } from '../../../../shared/packages/repackWithin'
import type { PackageLimits } from '../../../../shared/packages/repackWithin'
import { renderPreviewBinary, UNREADABLE } from '../frame/binaryCard'
import { showLegacyFile } from '../legacy/showLegacyFile'
import { isStale, panel } from '../panel'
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

const SLIDES: PackageLimits = { entries: 10_000, bytes: 300 * MIB, markup: 40 * MIB }
/** Drawn all at once. */
const DOCUMENTS: PackageLimits = { ...SLIDES, markup: 12 * MIB }
/** Read beside the page, and only drawn as far as they are in view. */
const SHEETS: PackageLimits = { ...SLIDES, markup: 200 * MIB }

interface OfficeKind {
  limit: number
  unpacked: PackageLimits
  show: Attempt
}

/** Up to which size a kind of file is read, packed and unpacked, and who draws it. */
const OFFICE_FILES: Record<string, OfficeKind | undefined> = {
  pptx: { limit: 50 * MIB, unpacked: SLIDES, show: showSlides },
  docx: { limit: 20 * MIB, unpacked: DOCUMENTS, show: showDocument },
  xlsx: { limit: 20 * MIB, unpacked: SHEETS, show: showWorkbook },
  xls: { limit: 20 * MIB, unpacked: SHEETS, show: showOldWorkbook },
  doc: { limit: 20 * MIB, unpacked: DOCUMENTS, show: showLegacyFile },
}

const TOO_LARGE = '该文件内容过多，暂不支持在应用内预览，可用对应程序打开。'

export const isOfficeFile = (ext: string): boolean => Object.hasOwn(OFFICE_FILES, ext)

/** Shows an Office document, or says why it can't be shown. */
export async function showOfficeFile(state: PreviewState, path: string, ext: string) {
  const { limit, unpacked, show } = OFFICE_FILES[ext]!
  const bytes = await readBytes(state, path, limit)
  const sound = bytes && (await repackWithin(bytes, unpacked))
  if (isStale(state, path) || (sound && (await show(state, path, sound)))) return
  const size = bytes?.length ?? panel().lookupListedFile(state, path)?.size
  const error = sound ? UNREADABLE : TOO_LARGE
  renderPreviewBinary(state.previewEl!, path, { ext, size, error })
}
