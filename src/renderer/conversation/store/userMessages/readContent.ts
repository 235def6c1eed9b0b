/*
 * Reads content of unknown shape into one text, a list of images and a list of files. A list is
 * taken as source blocks and sorted by their type; whatever else comes is read as a single text
 * without attachments.
 */
import { t } from '../../../i18n'
import type { ChatFileRef, ChatImageRef } from '../../chatTurn'
import { nameOfBlock, readSourceBlocks } from '../../prompts/envelope/sourceBlocks'
import type { SourceBlock } from '../../prompts/envelope/sourceBlocks'
import { fieldsOf, textOf } from '../wire'

export interface MessageContent {
  text: string
  images: ChatImageRef[]
  files: ChatFileRef[]
}

function readImage(block: SourceBlock): ChatImageRef {
  // The address is the uri, else a data URL made from the bytes, as image/png where no type is
  // given, else an empty string.
  const { uri, data, mimeType, _meta } = block
  return {
    url: uri || (data ? `data:${mimeType || 'image/png'};base64,${data}` : ''),
    name: nameOfBlock(block) ?? t('chat.message.imageFallback'),
    ...(mimeType && { mimeType }),
    // A local session's past names its pictures only; their bytes are read back later.
    ...(_meta?.attachmentId && { attachmentId: _meta.attachmentId }),
  }
}

function readFile(block: SourceBlock): ChatFileRef {
  const { uri, _meta } = block
  // The size is tested by its type, so a file of 0 bytes keeps its size, whereas an empty uri or
  // id leaves no field.
  const size = _meta?.bytes
  return {
    name: nameOfBlock(block) ?? textOf(fieldsOf(block).title) ?? t('chat.message.fileFallback'),
    ...(uri && { filePath: uri }),
    ...(_meta?.attachmentId && { attachmentId: _meta.attachmentId }),
    ...(typeof size === 'number' && { size }),
  }
}

/** The content of a user message: a text, one block or a list of blocks. */
export function readContent(content: unknown): MessageContent {
  if (!Array.isArray(content))
    return { text: textOf(content, fieldsOf(content).text) ?? '', images: [], files: [] }
  const blocks = readSourceBlocks(content)
  // Blocks of other types are left out. Texts are joined with nothing between them: "a" and "b"
  // give "ab".
  const ofType = (type: string) => blocks.filter((block) => block.type === type)
  return {
    text: ofType('text')
      .map(({ text }) => text ?? '')
      .join(''),
    images: ofType('image').map(readImage),
    files: ofType('resource_link').map(readFile),
  }
}
