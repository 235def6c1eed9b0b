/*
 * Reduces an attachment to what a message carries: id, upload status and preview source are left
 * out.
 */
import type { LearningInputAttachment, SentAttachment } from '../../workspace/types'

export const toSentAttachment = ({
  name,
  size,
  type,
  dataUrl,
  filePath,
  file,
  uploadError,
}: LearningInputAttachment): SentAttachment => ({
  name,
  size,
  type,
  dataUrl,
  filePath,
  _rawFile: file,
  uploadError,
})
