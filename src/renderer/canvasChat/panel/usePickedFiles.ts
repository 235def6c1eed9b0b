/*
 * Takes picked files through a check, a chip in the composer, and an upload whose result settles
 * that chip. Local tasks store the file through the host's API, others upload it and use the
 * address they get. The files are remembered by chip id, because a change of task type sends them
 * all again to the new place.
 */
import { ref, watch } from 'vue'
import type { Ref } from 'vue'
import { uploadDirectToVambo } from '../../canvasData/assets/uploadAsset'
import { dataUrlToFile } from '../../backend/dataUrls'
import {
  normalizeAttachment,
  precheckAttachment,
} from '../../composer/attachments/normalizeAttachment'
import { saveLocalPromptAttachment } from '../../composer/attachments/saveLocalPromptAttachment'
import type { TaskType } from '../../../shared/taskType'
import { t } from '../../i18n'
import { showToast } from '../../ui/feedback'
import type { LearningInputHandle } from '../workspace/types'

interface Options {
  composer: Readonly<Ref<LearningInputHandle | null>>
  taskType(): TaskType
  sessionKey: string
}

/** Puts picked files where the canvas's agent can read them, each with a chip that tells how far it is. */
export function usePickedFiles({ composer, taskType, sessionKey }: Options) {
  const isUploading = ref(false)
  /** By their chips. */
  const picked = new Map<string, File>()

  async function store(file: File, isLocal: boolean): Promise<string> {
    const { uploadName, dataUrl, mediaType } = await normalizeAttachment(file, {
      localTask: isLocal,
    })
    if (isLocal) {
      const { savePromptAttachment } = window.api
      return (
        await saveLocalPromptAttachment(uploadName, dataUrl, savePromptAttachment, sessionKey)
      ).uri
    }
    // An answer without an address counts as a failure even if it brings no error text.
    const { url, error } = await uploadDirectToVambo(dataUrlToFile(dataUrl, uploadName, mediaType))
    if (!url) throw new Error(error || t('canvas.panel.uploadFailed'))
    return url
  }

  async function uploadOneMaterial(file: File): Promise<void> {
    const isLocal = taskType() === 'local'
    const refusal = precheckAttachment(file, { localTask: isLocal })
    // A refused file gets a toast but no chip, and isn't remembered for a later restart.
    if (refusal) return showToast(refusal, 'error')
    const { name, size } = file
    const id = composer.value?.addUploadingAttachment({ name, size })
    if (!id) return
    // Remembered before the upload starts, so that a change of task type in the meantime finds the
    // file.
    picked.set(id, file)
    await upload(id, file)
  }

  async function upload(id: string, file: File): Promise<void> {
    const place = taskType()
    // A result for the former place is dropped: if the task turns from local to another type while
    // a file is being saved, its local path doesn't reach the chip, and the restarted upload
    // settles it instead.
    const settle = (result: { filePath?: string; error?: string }) =>
      place === taskType() && composer.value?.resolveAttachmentUpload(id, result)
    try {
      settle({ filePath: await store(file, place === 'local') })
    } catch (reason) {
      const error = (reason as Error).message || t('canvas.panel.uploadError')
      // The toast appears only if the chip took the error, so an outdated upload fails silently.
      if (settle({ error })) showToast(`${t('canvas.panel.uploadFailed')}: ${error}`, 'error')
    }
  }

  // An agent elsewhere can't read them where they are.
  watch(taskType, () => {
    // A chip that doesn't restart has its file forgotten; a Map allows the current entry to be
    // deleted during the loop.
    for (const [id, file] of picked)
      if (composer.value?.restartAttachmentUpload(id)) void upload(id, file)
      else picked.delete(id)
  })

  return {
    isUploading,
    async addFiles(files: File[]): Promise<void> {
      isUploading.value = true
      // The files run side by side, and a failed upload is caught within `upload`, so it doesn't
      // stop the others.
      await Promise.all(files.map(uploadOneMaterial))
      isUploading.value = false
    },
  }
}
