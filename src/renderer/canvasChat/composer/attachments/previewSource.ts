import { isLoadable } from '../../../composer/attachments/attachmentPlace'
import type { LearningInputAttachment } from '../../workspace/types'

/** Where the page can load an attachment's picture from; undefined when nowhere. */
export const resolvePreviewSrc = ({
  type,
  dataUrl,
  previewSrc,
  filePath,
}: LearningInputAttachment): string | undefined =>
  type === 'image' ? [dataUrl, previewSrc, filePath].find(isLoadable) : undefined
