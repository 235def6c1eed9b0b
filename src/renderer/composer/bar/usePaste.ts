import type { ClipboardFileEntry } from '../../../shared/hostServices'
import { mayCarryClipboardFiles, readClipboardFiles } from '../attachments/readClipboardFiles'

interface Options {
  isLocalTask(): boolean
  insertText(text: string): void
  /** Files as the page got them. */
  onFiles(files: File[]): void
  /** Files that the host found by their paths. */
  onClipboardFiles(entries: ClipboardFileEntry[]): void
}

/** Spreadsheets and the like copy their text as a picture too. */
const isPictureOfText = (files: File[], text: string) =>
  files.length === 1 && files[0]!.name === 'image.png' && text.trim() !== ''

/** Decides what a paste means: files, a picture, or text. */
export function usePaste({ isLocalTask, insertText, onFiles, onClipboardFiles }: Options) {
  async function pasteFiles(files: File[], text: string): Promise<void> {
    const entries = await readClipboardFiles({ withData: !isLocalTask(), withImageData: true })
    window.api.writeLog(
      `[paste] dom=${files.length} main=${entries.length} localTask=${isLocalTask()}`,
    )
    if (entries.length > 0 && entries.length >= files.length) onClipboardFiles(entries)
    else if (files.length > 0 && !isPictureOfText(files, text)) onFiles(files)
    else insertText(text)
  }

  return function onPaste({ clipboardData }: ClipboardEvent): void {
    if (!clipboardData) return
    const text = clipboardData.getData('text/plain')
    if (mayCarryClipboardFiles(clipboardData) || !text)
      void pasteFiles([...clipboardData.files], text)
    else insertText(text)
  }
}
