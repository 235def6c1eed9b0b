import { createExternalIntake } from './createExternalIntake'
import { createFileIntake } from './createFileIntake'
import { createPickedFileIntake } from './hostPickedFiles'
import { useAttachmentList } from './useAttachmentList'

interface Host {
  isDisabled(): boolean
  isLocalTask(): boolean
  /** Something was added from outside the composer. */
  onAdded(): void
}

/** All the ways by which something gets attached to the next message. */
export function useAttachmentIntake({ isDisabled, isLocalTask, onAdded }: Host) {
  const list = useAttachmentList()
  const files = createFileIntake(list, isLocalTask)
  return {
    attachments: list.attachments,
    removeAttachment: (id: string) => (isDisabled() ? undefined : list.remove(id)),
    handleFiles: files.handleFiles,
    addPickedFile: createPickedFileIntake(list, files),
    external: createExternalIntake(list, isDisabled, onAdded),
  }
}
