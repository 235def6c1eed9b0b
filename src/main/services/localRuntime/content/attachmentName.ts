import path from 'node:path'
import { fileURLToPath } from 'node:url'
import type { ImageBlock, ResourceLinkBlock } from '../../../../shared/session'
import { decoded } from '../../../../shared/decoded'

const lastPart = (address: string) => address.split('?')[0]!.split('/').findLast(Boolean) ?? ''

function nameInAddress(uri: string): string {
  if (!URL.canParse(uri)) return lastPart(uri)
  const { protocol, searchParams } = new URL(uri)
  if (protocol === 'sandbox-file:') return path.basename(searchParams.get('p') ?? '')
  try {
    if (protocol === 'file:') return path.basename(fileURLToPath(uri))
  } catch {
    // The address names no file of this system; its text still names something.
  }
  return protocol === 'data:' ? '' : decoded(lastPart(uri))
}

/** What an attachment is called. */
export const attachmentNameOf = ({
  _meta,
  name,
  uri = '',
}: ImageBlock | ResourceLinkBlock): string =>
  _meta?.filename || name || nameInAddress(uri) || '附件'
