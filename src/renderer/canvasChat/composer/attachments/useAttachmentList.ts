/*
 * Holds the attachments and the ways to change them. The array sits in a shallowRef, so each
 * change must replace it; altering an entry in place would update no view. Uploads run from add,
 * whose id they keep, to settle, and an entry removed in between is simply not found.
 */
import { shallowRef } from 'vue'
import { MAX_IMAGE_COUNT } from '../../../composer/attachments/useAttachments'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import type { LearningInputAttachment } from '../../workspace/types'

/**
 * The random part keeps ids apart that are made in the same millisecond.
 */
const genAttId = () => `att-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`

const IMAGE_LIMIT_WARNING_MS = 1_500

/** The attachments of the next message, in the order in which they came. */
export function useAttachmentList() {
  const attachments = shallowRef<LearningInputAttachment[]>([])
  let lastWarning = 0

  /** False for one that has been removed meanwhile. */
  function change(id: string, changes: Partial<LearningInputAttachment>): boolean {
    attachments.value = attachments.value.map((one) =>
      one.id === id ? { ...one, ...changes } : one,
    )
    return attachments.value.some((one) => one.id === id)
  }

  return {
    attachments,
    change,
    add(attachment: Omit<LearningInputAttachment, 'id'>): string {
      const id = genAttId()
      attachments.value = [...attachments.value, { id, ...attachment }]
      return id
    },
    /** Ends an upload, which has failed when it gave no path. */
    settle(id: string, { filePath, error }: { filePath?: string; error?: string }): boolean {
      // Worked out in any case, but used only when there is no path: a path wins over an error
      // given with it.
      const uploadError = error || t('chat.shell.input.uploadFailed')
      return change(
        id,
        filePath
          ? { filePath, uploadStatus: 'done', uploadError: undefined }
          : { uploadStatus: 'error', uploadError },
      )
    },
    remove(id: string): LearningInputAttachment | undefined {
      const removed = attachments.value.find((one) => one.id === id)
      // An unknown id leaves the array as it is, so no watcher runs.
      if (removed) attachments.value = attachments.value.filter((one) => one !== removed)
      return removed
    },
    /** A whole batch of pictures is refused with one warning. */
    hasImageSlot(): boolean {
      const count = attachments.value.filter(({ type }) => type === 'image').length
      if (count < MAX_IMAGE_COUNT) return true
      // Ten pictures refused within 1.5 seconds of the first give one toast. The time starts at 0,
      // so the first refusal does warn.
      if (Date.now() - lastWarning > IMAGE_LIMIT_WARNING_MS) {
        lastWarning = Date.now()
        showToast(t('chat.shell.input.maxImages', { max: MAX_IMAGE_COUNT }), 'warning')
      }
      return false
    },
  }
}

export type AttachmentList = ReturnType<typeof useAttachmentList>
