import { fileNameOf } from '../../../../shared/artifactPaths'
import type { ChatFileRef } from '../../chatTurn'

/** "@" and an absolute path, up to its last extension: a folder's name may hold a dot too. */
const FILE_REF_REGEX = /@(?:file:\/\/)?((?:\/[^\s@]*?\.[a-z\d]+(?:\.[a-z\d]+)*)+)/gi

/** Uploads carry the time, and perhaps a random part, before their name. */
const withoutUploadPrefix = (name: string) => name.replace(/^\d{13,}-(?:[\da-f]{6}-)?/, '')

export function parseFileRefsFromText(text: string): { cleanText: string; files: ChatFileRef[] } {
  const files: ChatFileRef[] = []
  const cleanText = text.replace(FILE_REF_REGEX, (_, filePath: string) => {
    const name = fileNameOf(filePath)
    files.push({ name: withoutUploadPrefix(name), filePath })
    return ''
  })
  return { cleanText: cleanText.trim(), files }
}
