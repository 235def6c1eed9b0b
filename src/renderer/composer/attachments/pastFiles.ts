import type { ChatFileRef } from '../../conversation/chatTurn'
import { readBack } from './readBack'
import { saveLocalPromptAttachment } from './saveLocalPromptAttachment'

/** Stands for the path of a file that a past names by its id alone. */
const BY_ID_RE = /^attachment:([^/]*)\/(.*)$/s

/** By which a file of a message is opened. */
export const addressOfFile = ({ name, relativePath, filePath, attachmentId }: ChatFileRef) =>
  relativePath || filePath || (attachmentId && `attachment:${attachmentId}/${name}`)

const broughtBack = new Map<string, Promise<string>>()

async function bringBack(attachmentId: string, name: string, sessionKey: string): Promise<string> {
  const read = await readBack({ attachmentId, name }, sessionKey)
  if (!read) return name
  const { savePromptAttachment } = window.api
  const saved = await saveLocalPromptAttachment(name, read.uri, savePromptAttachment, sessionKey)
  return saved.relativePath ?? saved.uri
}

/** Where a file of a message lies, once it is back in its session's folder. */
export function pathOfFile(address: string, sessionKey: string): Promise<string> {
  const [, id, name = ''] = BY_ID_RE.exec(address) ?? []
  if (!id) return Promise.resolve(address)
  const path = broughtBack.get(address) ?? bringBack(id, name, sessionKey)
  broughtBack.set(address, path)
  return path
}
