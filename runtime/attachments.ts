/*
 * Keeps attachments on disk as folder/session/id/name, so the path itself is the index and no list
 * is held in memory. A file arrives as a stream and is answered with its id, which a later message
 * names as its receipt. A picture arrives inside the message and is written while that message is
 * turned into a prompt. From then on both are known by id alone, and the views for the agent and
 * for the page are read from disk again.
 */
import { randomUUID } from 'node:crypto'
import {
  createWriteStream,
  existsSync,
  mkdirSync,
  readdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { pictureType, plainName } from '../agent'
import type { Attachment, PromptBlock } from '../agent'
import type { ZuvContentBlock } from '../src/shared/localRuntime'
import { failure } from './failure'

/**
 * Without dots and slashes an id is one plain folder name, so a path built from it can't lead
 * elsewhere. An empty id is refused as well.
 */
const isId = (id: string) => /^[\w-]+$/.test(id)

/** What users attach, each file in a folder of its own below its session's. */
export function createAttachments(folder: string) {
  function folderOf(sessionId: string): string {
    if (!isId(sessionId)) throw failure('SESSION_NOT_FOUND', `会话不存在：${sessionId}`)
    return path.join(folder, sessionId)
  }

  // Makes the folder but not yet the file. The fresh id lets two files of the same name lie side
  // by side in a session.
  function place(sessionId: string, name: string) {
    const id = randomUUID()
    const own = path.join(folderOf(sessionId), id)
    mkdirSync(own, { recursive: true })
    return {
      id,
      file: path.join(own, plainName(name)),
      discard: () => rmSync(own, { recursive: true }),
    }
  }

  function fileOf(sessionId: string, id: string): string {
    const own = path.join(folderOf(sessionId), id)
    // Each folder holds one file, so its first entry is the attachment and its name needs no
    // record elsewhere. A malformed id, a missing folder and an empty one end in the same failure.
    const [name] = isId(id) && existsSync(own) ? readdirSync(own) : []
    if (!name) throw failure('ATTACHMENT_NOT_FOUND', `附件不存在：${id}`)
    return path.join(own, name)
  }

  function keepPicture(
    sessionId: string,
    { name, data, mediaType }: ZuvContentBlock & { type: 'image' },
  ) {
    const bytes = Buffer.from(data, 'base64')
    // Compared before anything is placed, so a refused picture leaves no folder behind.
    if (pictureType(bytes) !== mediaType)
      throw failure('IMAGE_TYPE_MISMATCH', `${name}: ${mediaType} does not match its bytes`)
    const { id, file } = place(sessionId, name)
    writeFileSync(file, bytes)
    return id
  }

  return {
    folderOf,

    /** Answers the receipt for a file that comes in. */
    async receive(sessionId: string, name: string, content: Readable): Promise<string> {
      const { id, file, discard } = place(sessionId, name)
      try {
        await pipeline(content, createWriteStream(file))
        return id
      } catch (error) {
        // Takes the folder with the half-written file, which fileOf would otherwise find and hand
        // out as whole.
        discard()
        throw error
      }
    },

    /** The message as it is remembered: attachments by their ids. */
    toPrompt: (sessionId: string, content: ZuvContentBlock[]): PromptBlock[] =>
      content.map((block) => {
        if (block.type === 'text') return { type: 'text', text: block.text }
        // Pictures are written here, so turning the same content into a prompt twice stores them
        // twice under new ids. Files were stored when they were received.
        const attachmentId = block.type === 'file' ? block.receiptId : keepPicture(sessionId, block)
        // Looks the file up even for a fresh picture, because the name kept on disk may differ
        // from the given one. For a receipt this is also the check that it belongs to this
        // session.
        const file = fileOf(sessionId, attachmentId)
        return {
          type: block.type === 'file' ? 'resource_link' : 'image',
          attachmentId,
          name: path.basename(file),
          size: statSync(file).size,
          ...(block.type === 'image' && { mimeType: block.mediaType }),
        }
      }),

    /** What the agent has of them: it is told where they lie, and looks at pictures. */
    async read(sessionId: string, prompt: PromptBlock[]): Promise<Attachment[]> {
      // Text blocks have no id and are left out.
      const given = prompt.filter(({ attachmentId }) => attachmentId)
      return Promise.all(
        given.map(async ({ type, attachmentId, mimeType = '', name = '', size }) => {
          const file = fileOf(sessionId, attachmentId!)
          const attachment = { name, size, path: file }
          // Only pictures are loaded into memory; of other files the agent gets the path.
          if (type !== 'image') return attachment
          return { ...attachment, picture: { mimeType, data: await readFile(file, 'base64') } }
        }),
      )
    },

    async open(sessionId: string, id: string) {
      const file = fileOf(sessionId, id)
      const bytes = await readFile(file)
      // Told from the bytes and not from the name, so a text file such as brief.md comes back as
      // application/octet-stream.
      const mediaType = pictureType(bytes) ?? 'application/octet-stream'
      return {
        attachment: { mediaType, name: path.basename(file) },
        data: bytes.toString('base64'),
      }
    },
  }
}

export type Attachments = ReturnType<typeof createAttachments>
