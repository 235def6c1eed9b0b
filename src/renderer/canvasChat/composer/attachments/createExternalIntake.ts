/*
 * Lets code outside the composer add attachments that need no upload here. A file with a known
 * path goes in as done; one that its caller uploads goes in without a path, and the returned id
 * serves to restart or settle it later.
 */
import type { LearningInputHandle } from '../../workspace/types'
import { isImageName } from './imageNames'
import type { AttachmentList } from './useAttachmentList'

type ExternalIntake = Pick<
  LearningInputHandle,
  | 'addExternalAttachment'
  | 'addUploadingAttachment'
  | 'restartAttachmentUpload'
  | 'resolveAttachmentUpload'
>

const typeOf = (name: string) => (isImageName(name) ? 'image' : 'file')

/** Takes what lies elsewhere already, or is uploaded by whoever adds it. `onAdded` runs for each. */
export function createExternalIntake(
  list: AttachmentList,
  isDisabled: () => boolean,
  onAdded: () => void,
): ExternalIntake {
  return {
    addExternalAttachment({ filePath, name, type = typeOf(name), size = 0, previewSrc }) {
      // Path and name must both match, so the same path under another name is accepted.
      const isKnown = list.attachments.value.some(
        (one) => one.filePath === filePath && one.name === name,
      )
      if (isDisabled() || !filePath || !name || isKnown) return false
      // Asked last because it may show a warning, which a duplicate or incomplete attachment
      // shouldn't cause.
      if (type === 'image' && !list.hasImageSlot()) return false
      list.add({ type, name, size, filePath, previewSrc, uploadStatus: 'done' })
      onAdded()
      return true
    },

    addUploadingAttachment({ name, type = typeOf(name), size = 0 }) {
      if (isDisabled() || !name) return null
      const id = list.add({ type, name, size, filePath: '', uploadStatus: 'uploading' })
      onAdded()
      return id
    },

    restartAttachmentUpload: (id) =>
      list.change(id, { filePath: '', uploadStatus: 'uploading', uploadError: undefined }),
    resolveAttachmentUpload: list.settle,
  }
}
