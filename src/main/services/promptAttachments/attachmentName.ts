import { randomBytes } from 'node:crypto'

const MAX_NAME_LENGTH = 120

/** A name that every file system takes. */
export const sanitizeAttachmentName = (name: string): string =>
  name
    .trim()
    // oxlint-disable-next-line no-control-regex
    .replace(/[/\\<>:"|?*\0-\x1f]/g, '_')
    .slice(0, MAX_NAME_LENGTH)

/** Two attachments of one name are told apart by time and chance. */
export const storedName = (name: string): string =>
  `${Date.now()}-${randomBytes(3).toString('hex')}-${sanitizeAttachmentName(name)}`
