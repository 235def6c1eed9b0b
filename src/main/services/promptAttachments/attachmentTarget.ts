import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'
import { homeFolders } from '../home/homeFolders'
import { resolveSessionWorkspace } from '../tasks/sessionWorkspace'
import { storedName } from './attachmentName'
import { reserveQuota } from './attachmentQuota'

const ATTACHMENT_SUBDIR = 'attachments'

interface AttachmentTarget {
  path: string
  relativePath?: string
}

/** Makes room for an attachment, in its session's workspace or else among those that are kept for a day. */
export function prepareTarget(name: string, bytes: number, sessionKey?: string): AttachmentTarget {
  const folder = sessionKey
    ? path.join(resolveSessionWorkspace(getShell().paths.userData, sessionKey), ATTACHMENT_SUBDIR)
    : homeFolders.promptAttachments()
  mkdirSync(folder, { recursive: true })
  if (sessionKey) reserveQuota(folder, bytes)
  const stored = storedName(name)
  return {
    path: path.join(folder, stored),
    ...(sessionKey && { relativePath: `${ATTACHMENT_SUBDIR}/${stored}` }),
  }
}
