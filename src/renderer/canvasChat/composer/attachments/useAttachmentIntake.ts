import { nextTick, ref } from 'vue'
import { uploadDirectToVambo } from '../../../canvasData/assets/uploadAsset'
import { dataUrlToFile } from '../../../backend/dataUrls'
import {
  normalizeAttachment,
  precheckAttachment,
} from '../../../composer/attachments/normalizeAttachment'
import { MAX_IMAGE_COUNT } from '../../../composer/attachments/useAttachments'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import type { ExternalAttachment, LearningInputAttachment } from '../../workspace/types'
import { isImageName } from './imageNames'

const genAttId = () => `att-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`

interface Host {
  isDisabled(): boolean
  isLocalTask(): boolean
  /** Puts the caret behind the new chip. */
  focusEnd(): void
  onRemoved(attachment: LearningInputAttachment): void
}

const IMAGE_LIMIT_WARNING_MS = 1_500

/** Files and materials of the next message. Files are uploaded at once. */
export function useAttachmentIntake(host: Host) {
  const attachments = ref<LearningInputAttachment[]>([])
  let lastWarning = 0

  const change = (id: string, changes: Partial<LearningInputAttachment>) =>
    void (attachments.value = attachments.value.map((one) =>
      one.id === id ? { ...one, ...changes } : one,
    ))

  function add(attachment: Omit<LearningInputAttachment, 'id'>): string {
    const id = genAttId()
    attachments.value = [...attachments.value, { id, ...attachment }]
    return id
  }

  function hasImageSlot(): boolean {
    const count = attachments.value.filter(({ type }) => type === 'image').length
    if (count < MAX_IMAGE_COUNT) return true
    if (Date.now() - lastWarning > IMAGE_LIMIT_WARNING_MS) {
      lastWarning = Date.now()
      showToast(t('chat.shell.input.maxImages', { max: MAX_IMAGE_COUNT }), 'warning')
    }
    return false
  }

  async function upload(id: string, file: File): Promise<void> {
    const { success, url, error } = await uploadDirectToVambo(file)
    if (success && url) change(id, { filePath: url, uploadStatus: 'done' })
    else
      change(id, {
        uploadStatus: 'error',
        uploadError: error || t('chat.shell.input.uploadFailed'),
      })
  }

  async function addFile(file: File): Promise<void> {
    const rules = { localTask: host.isLocalTask() }
    const refusal = precheckAttachment(file, rules)
    if (refusal) return showToast(refusal, 'warning')
    const type = file.type.startsWith('image/') || isImageName(file.name) ? 'image' : 'file'
    if (type === 'image' && !hasImageSlot()) return
    const { name, size } = file
    const id = add({ type, name, size, uploadStatus: 'uploading' })
    try {
      const { dataUrl, uploadName, mediaType, ...content } = await normalizeAttachment(file, rules)
      const whole = dataUrlToFile(dataUrl, uploadName, mediaType)
      // Pictures show from here on; large documents needn't stay in memory twice.
      change(id, { file: whole, size: content.size, ...(type === 'image' && { dataUrl }) })
      await upload(id, whole)
    } catch (error) {
      attachments.value = attachments.value.filter((one) => one.id !== id)
      showToast((error as Error).message || t('chat.shell.input.uploadError'), 'error')
    }
  }

  const typeOf = ({ type, name }: Pick<ExternalAttachment, 'type' | 'name'>) =>
    type ?? (isImageName(name) ? 'image' : 'file')

  return {
    attachments,
    handleFiles: (files: File[]) => void files.forEach((file) => void addFile(file)),

    addExternalAttachment(given: ExternalAttachment): boolean {
      const { filePath, name, size = 0, previewSrc } = given
      const isKnown = attachments.value.some(
        (one) => one.filePath === filePath && one.name === name,
      )
      if (host.isDisabled() || !filePath || !name || isKnown) return false
      const type = typeOf(given)
      if (type === 'image' && !hasImageSlot()) return false
      add({ type, name, size, filePath, previewSrc, uploadStatus: 'done' })
      void nextTick(host.focusEnd)
      return true
    },

    addUploadingAttachment(given: Omit<ExternalAttachment, 'filePath'>): string | null {
      const { name, size = 0 } = given
      if (host.isDisabled() || !name) return null
      const id = add({ type: typeOf(given), name, size, filePath: '', uploadStatus: 'uploading' })
      void nextTick(host.focusEnd)
      return id
    },

    resolveAttachmentUpload(
      id: string,
      { filePath, error }: { filePath?: string; error?: string },
    ): boolean {
      if (!attachments.value.some((one) => one.id === id)) return false
      const uploadError = error || t('chat.shell.input.uploadFailed')
      change(
        id,
        filePath
          ? { filePath, uploadStatus: 'done', uploadError: undefined }
          : { uploadStatus: 'error', uploadError },
      )
      return true
    },

    removeAttachment(id: string): void {
      const removed = attachments.value.find((one) => one.id === id)
      if (!removed || host.isDisabled()) return
      attachments.value = attachments.value.filter((one) => one !== removed)
      host.onRemoved(removed)
    },
  }
}
