import type { ClipboardFileEntry, ClipboardReadOptions } from '../../../shared/hostServices'

/** The files that were copied in the system's file manager; none when they can't be read. */
export async function readClipboardFiles(
  options: ClipboardReadOptions,
): Promise<ClipboardFileEntry[]> {
  try {
    const { ok, files } = await window.api.clipboard.readFiles(options)
    return ok ? files.filter(({ path }) => path) : []
  } catch {
    return []
  }
}

/** Some programs copy files without showing them to a page. */
export const mayCarryClipboardFiles = ({ types, files }: DataTransfer): boolean =>
  files.length > 0 || types.includes('Files') || types.includes('text/uri-list')
