/*
 * Turns the attached_file marks in a text into file references and cuts them out. One expression
 * serves both steps: its matches hand their attributes to readMark, and the same marks are then
 * removed and the gaps closed.
 */
import { t } from '../../../i18n'
import type { ChatFileRef } from '../../chatTurn'

const MARK_START = '<attached_file'
/**
 * Takes a self-closing mark or one with a closing tag, along with its content. Sharing a global
 * expression carries no position over, as matchAll works on a copy and replace starts from zero.
 */
const ATTACHED_FILE_MARK_RE = /<attached_file\s+([^>]*?)(?:\/>|>[\s\S]*?<\/attached_file>)/gi

/** The ampersand comes last, so that nothing is decoded twice. */
const decodeHtml = (value: string) =>
  value
    .replaceAll('&quot;', '"')
    .replace(/&#0*39;/g, "'")
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&amp;', '&')

function attribute(attributes: string, name: string): string {
  // A space or the start must come before the name, or path would also match inside file_path.
  const value = new RegExp(`(?:^|\\s)${name}="([^"]*)"`, 'i').exec(attributes)?.[1]
  return decodeHtml(value ?? '').trim()
}

function readMark(attributes: string): ChatFileRef {
  // The first of these with a value wins, so an empty file_path gives way to path.
  const path = ['file_path', 'path', 'uri'].map((name) => attribute(attributes, name)).find(Boolean)
  // Either slash divides a path and empty parts are skipped, so C:\x\a.txt gives a.txt and a
  // trailing slash does no harm.
  const name =
    attribute(attributes, 'name') ||
    path?.split(/[/\\]/).findLast(Boolean) ||
    t('chat.message.fileFallback')
  return path ? { name, filePath: path } : { name }
}

export const withoutAttachedFileMarks = (text: string) => text.replace(ATTACHED_FILE_MARK_RE, '')

export function extractAttachedFileMarks(text: string | undefined): {
  cleanText: string
  files: ChatFileRef[]
} {
  if (!text?.includes(MARK_START)) return { cleanText: text ?? '', files: [] }
  const files = [...text.matchAll(ATTACHED_FILE_MARK_RE)].map(([, attributes]) =>
    readMark(attributes!),
  )
  // A mark between blank lines leaves four or more line breaks in a row, which shrink to one blank
  // line.
  const cleanText = withoutAttachedFileMarks(text)
    .replace(/\n{3,}/g, '\n\n')
    .trim()
  return { cleanText, files }
}
