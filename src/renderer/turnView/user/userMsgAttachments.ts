/*
 * Makes one list of attachment items from a message, images before files. An image that can't be
 * previewed is handed on like a file, with a path and a generic icon instead of a preview. Ids
 * come from the position in each list, counted after images without a source are left out, and the
 * prefixes keep the two kinds apart.
 */
import { isPreviewableImageAttachment } from '../../../shared/previewableMedia'
import { addressOfFile } from '../../composer/attachments/pastFiles'
import type { ChatFileRef, ChatImageRef, ChatUserMessage } from '../../conversation/chatTurn'
import { t } from '../../i18n'
import type { ChatAttachmentItem } from '../attachments/chatAttachmentItem'

const BOARD_ADDRESS = 'canvas_material://'

function imageItem({ url, name, mimeType }: ChatImageRef, index: number): ChatAttachmentItem {
  const isImage = isPreviewableImageAttachment(name, mimeType)
  return {
    id: `img-${index}`,
    name: name || t('chat.message.imageFallback'),
    isImage,
    ...(isImage ? { previewUrl: url } : { filePath: url, iconKey: 'generic-file' }),
  }
}

/**
 * Without a path, or with one of another kind, the last spread adds nothing and no `iconKey` is
 * set.
 */
const fileItem = (file: ChatFileRef, index: number): ChatAttachmentItem => ({
  id: `file-${index}`,
  name: file.name,
  isImage: false,
  filePath: addressOfFile(file),
  ...(file.filePath?.startsWith(BOARD_ADDRESS) && { iconKey: 'generic-file' }),
})

/** What a user's bubble shows of the message's images and files. */
export const userMsgAttachments = ({ images = [], files = [] }: ChatUserMessage) => [
  ...images.filter(({ url, attachmentId }) => url || attachmentId).map(imageItem),
  ...files.map(fileItem),
]
