import type { UploadedAttachment } from './sendPayload'

const MAX_ATTACHMENT_PREFIX_ITEMS = 20

function pathOf(fileUri: string): string {
  try {
    return decodeURIComponent(new URL(fileUri).pathname)
  } catch {
    return ''
  }
}

/** What an agent on this machine can open; empty when that can't be said in one word. */
function toLocalAddress(uri: string): string {
  if (uri.startsWith('file://')) return pathOf(uri)
  return /^(https?:\/\/|\/)/.test(uri) ? uri : ''
}

/** Lines of "@" and an address, by which the agent opens the files itself. */
export function buildAttachmentUrlPrefix(
  attachments: UploadedAttachment[],
  mode: 'local' | 'cloud' = 'cloud',
): string {
  const addresses =
    mode === 'local'
      ? attachments.map(({ uri }) => toLocalAddress(uri))
      : attachments.map(({ type, uri }) => (type === 'image' ? uri : ''))
  return addresses
    .filter(Boolean)
    .slice(0, MAX_ATTACHMENT_PREFIX_ITEMS)
    .map((address) => `@${address}`)
    .join('\n')
}

/** Where the page sees a file in the workspace of a local task. */
export const buildLocalPreviewUrl = (relativePath: string, sessionKey: string) =>
  `sandbox-file://media/file?${new URLSearchParams({ p: relativePath, session: sessionKey })}`
