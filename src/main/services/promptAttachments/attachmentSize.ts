import { UploadRefusal } from '../storage/uploadFailure'

const MAX_ATTACHMENT_BYTES = 50 * 1024 * 1024

export function assertAttachmentSize(bytes: number): void {
  if (bytes > MAX_ATTACHMENT_BYTES) throw new UploadRefusal('附件过大（超过 50MB）')
}

/** Answers the decoded size of a text without decoding it. */
export function assertBase64Payload(base64: string): number {
  if (!base64) throw new UploadRefusal('附件内容为空')
  if (!/^[A-Za-z0-9+/=\r\n]*$/.test(base64)) throw new UploadRefusal('附件内容不是合法的 base64')
  const text = base64.replace(/[\r\n]/g, '')
  const padding = /={0,2}$/.exec(text)![0].length
  const bytes = Math.floor(((text.length - padding) * 3) / 4)
  assertAttachmentSize(bytes)
  return bytes
}
