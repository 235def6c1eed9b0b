import type { ChatFileRef } from '../../conversation/chatTurn'
import { readBack } from './readBack'
import { saveLocalPromptAttachment } from './saveLocalPromptAttachment'

/** Stands for the path of a file that a past names by its id alone. */
const BY_ID_RE = /^attachment:([^/]*)\/(.*)$/s

/** By which a file of a message is opened. */
export const addressOfFile = ({ name, relativePath, filePath, attachmentId }: ChatFileRef) =>
  relativePath || filePath || (attachmentId && `attachment:${attachmentId}/${name}`)

const broughtBack = new Map<string, Promise<string | undefined>>()

async function bringBack(
  attachmentId: string,
  name: string,
  sessionKey: string,
): Promise<string | undefined> {
  const read = await readBack({ attachmentId, name }, sessionKey)
  if (!read) return undefined
  const { savePromptAttachment } = window.api
  const saved = await saveLocalPromptAttachment(name, read.uri, savePromptAttachment, sessionKey)
  return saved.relativePath ?? saved.uri
}

/** Where a file of a message lies, once it is back in its session's folder. */
export async function pathOfFile(address: string, sessionKey: string): Promise<string> {
  const [, id, name = ''] = BY_ID_RE.exec(address) ?? []
  if (!id) return address
  const bringing = broughtBack.get(address) ?? bringBack(id, name, sessionKey)
  broughtBack.set(address, bringing)
  let path: string | undefined
  try {
    path = await bringing
  } finally {
    // It may work the next time.
    if (!path) broughtBack.delete(address)
  }
  return path ?? name
}
