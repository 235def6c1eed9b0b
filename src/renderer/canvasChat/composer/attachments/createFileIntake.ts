/*
 * Checks a local file, lists it as uploading, normalizes it and uploads the result. The entry's id
 * ties these steps together, since each later result is written to the list through it.
 */
import { blobToDataUrl } from '../../../backend/dataUrls'
import { uploadDirectToVambo } from '../../../canvasData/assets/uploadAsset'
import {
  normalizeFileForVamboUpload,
  precheckAttachment,
} from '../../../composer/attachments/normalizeAttachment'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { isImageName } from './imageNames'
import type { AttachmentList } from './useAttachmentList'

/** Takes files of this machine, and uploads each at once. */
export function createFileIntake(list: AttachmentList, isLocalTask: () => boolean) {
  async function upload(id: string, file: File): Promise<void> {
    const { url: filePath, error } = await uploadDirectToVambo(file)
    list.settle(id, { filePath, error })
  }

  /** Without it the picture shows from its address. */
  const readPicture = (id: string, file: File) =>
    blobToDataUrl(file).then(
      (dataUrl) => list.change(id, { dataUrl }),
      () => {},
    )

  async function addFile(file: File): Promise<void> {
    const rules = { localTask: isLocalTask() }
    const refusal = precheckAttachment(file, rules)
    if (refusal) return showToast(refusal, 'warning')
    const { name, size } = file
    const isImage = file.type.startsWith('image/') || isImageName(name)
    // Nothing is awaited between here and list.add, so in a batch each picture is counted before
    // the next one asks for a slot.
    if (isImage && !list.hasImageSlot()) return
    const type = isImage ? 'image' : 'file'
    const id = list.add({ type, name, size, uploadStatus: 'uploading' })
    try {
      const whole = await normalizeFileForVamboUpload(file, rules)
      // The normalized file replaces the size shown so far, as it may differ from the one that was
      // picked.
      list.change(id, { file: whole, size: whole.size })
      if (isImage) void readPicture(id, whole)
      await upload(id, whole)
    } catch (error) {
      // An exception takes the entry away again, whereas an upload that returns an error leaves it
      // in the list, marked as failed.
      list.remove(id)
      showToast((error as Error).message || t('chat.shell.input.uploadError'), 'error')
    }
  }

  return {
    upload,
    handleFiles: (files: File[]) => void files.forEach((file) => void addFile(file)),
  }
}

export type FileIntake = ReturnType<typeof createFileIntake>
