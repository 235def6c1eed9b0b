import path from 'node:path'
import type { PromptBlock } from '../types'
import type { Workspace } from '../workspace'
import { keepFile } from './keepFile'
import { pictureType } from './pictureType'
import { readBytes } from './readBytes'

/** Its bytes are in base64. */
export interface Picture {
  mimeType: string
  data: string
}

/** Something that the user sent along, as the agent has it. */
export interface Attachment {
  name: string
  size?: number
  picture?: Picture
  /** Where the agent finds it as a file. */
  path?: string
  /** Why it can't be read or seen. */
  problem?: string
}

function nameOf({ _meta, name, uri = '', type }: PromptBlock): string {
  const inAddress = uri.startsWith('data:') ? '' : path.posix.basename(uri.replace(/[?#].*$/, ''))
  return [_meta?.filename, name, inAddress, type].find((one) => one && typeof one === 'string')!
}

async function receive(
  block: PromptBlock,
  workspace: Workspace,
  signal: AbortSignal,
): Promise<Attachment> {
  const name = nameOf(block)
  try {
    const bytes = await readBytes(block, workspace, signal)
    const mimeType = pictureType(bytes)
    return {
      name,
      size: bytes.length,
      path: await keepFile(workspace, name, bytes),
      ...(mimeType && { picture: { mimeType, data: bytes.toString('base64') } }),
    }
  } catch (error) {
    signal.throwIfAborted()
    return { name, problem: (error as Error).message }
  }
}

/** Puts the files of a prompt into the workspace, and reads its pictures. */
export async function receiveAttachments(
  prompt: PromptBlock[],
  workspace: Workspace,
  signal: AbortSignal,
): Promise<Attachment[]> {
  const given = prompt.filter(({ type, data, uri }) => type !== 'text' && (data || uri))
  return Promise.all(given.map((block) => receive(block, workspace, signal)))
}
