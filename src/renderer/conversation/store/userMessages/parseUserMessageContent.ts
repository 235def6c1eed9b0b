/*
 * Turns the raw content of a user message into text, images, files and the canvas context. One
 * content object is read first, and the steps after it work on that same object: source blocks
 * bring attachments where the content has none, then leading references, file references and
 * attached-file marks are read from the text. Their order matters, since a later step sees only
 * the text and files that the earlier ones left.
 */
import type { NotificationMeta } from '../../../../shared/session'
import { escapeRegExp } from '../../../../shared/text/replaceEach'
import {
  extractAttachedFileMarks,
  extractFilesFromSourceBlocks,
  extractImagesFromSourceBlocks,
  parseFileRefsFromText,
} from '../../prompts/envelope'
import { fieldsOf, listOf, textOf } from '../wire'
import { takeLeadingReferences } from './leadingReferences'
import { readContent } from './readContent'
import type { MessageContent } from './readContent'

const withoutReferenceTo = (text: string, name: string) =>
  text.replace(new RegExp(`^@(?:file:///[^@]*?)?${escapeRegExp(name)}`), '')

/** In lines of its own: the text before it may speak of it. */
const LESSON_STATE_RE = /^<current_lesson_state>$([^]*?)^<\/current_lesson_state>$/m

/** The blocks with which a message was first sent, where its content names no attachments. */
function takeSourceBlocks(content: MessageContent, { extra }: NotificationMeta): void {
  const { sourceContentBlocks } = fieldsOf(extra)
  const images = extractImagesFromSourceBlocks(sourceContentBlocks)
  const files = extractFilesFromSourceBlocks(sourceContentBlocks)
  if (!images.length && !files.length) return
  const sourceText = textOf(listOf(sourceContentBlocks).find(({ type }) => type === 'text')?.text)
  const text = files.reduce((rest, { name }) => withoutReferenceTo(rest, name), content.text)
  Object.assign(content, { images, files, text: sourceText ?? text.trim() })
}

/** What a user message brings: its text, still with its hidden parts, and its attachments. */
export function parseUserMessageContent(
  given: unknown,
  meta: NotificationMeta,
): MessageContent & { canvasContext: string } {
  const content = readContent(given)
  const isHistory = meta.mode === 'history'
  if (!content.images.length && !content.files.length) takeSourceBlocks(content, meta)
  takeLeadingReferences(content, isHistory)
  if (!isHistory && !content.files.length) {
    const { cleanText, files } = parseFileRefsFromText(content.text)
    if (files.length) Object.assign(content, { text: cleanText, files })
  }
  const marks = extractAttachedFileMarks(content.text)
  content.text = marks.cleanText
  // Name and path must both agree for a mark to count as known, so files of one name in two
  // folders both stay, while a mark given twice adds one file.
  for (const file of marks.files)
    if (!content.files.some((one) => one.name === file.name && one.filePath === file.filePath))
      content.files.push(file)
  const [, canvasContext = ''] = LESSON_STATE_RE.exec(content.text) ?? []
  return { ...content, canvasContext: canvasContext.trim() }
}
