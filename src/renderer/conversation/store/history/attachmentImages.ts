/*
 * Fetches pictures that have an attachment id but no address from the host and shows them as data
 * URLs. The cache belongs to the returned function, not to a turn, so a past that is replayed
 * needs no second read.
 */
import type { ChatImageRef, ChatTurn } from '../../chatTurn'
import type { MessageStoreOptions } from '../options'

/** Reads back the pictures of a past that names them only by their identifier. */
export function createAttachmentImages({ getSessionKey }: MessageStoreOptions) {
  const dataUrls = new Map<string, string>()

  async function readImage(image: ChatImageRef, attachmentId: string): Promise<void> {
    const sessionKey = getSessionKey?.() ?? ''
    const key = `${sessionKey}|${attachmentId}`
    if (!dataUrls.has(key)) {
      const answer = await window.api.sandbox.readAttachment({ attachmentId, sessionKey })
      // Nothing is cached on a refusal, so a later replay asks again.
      if (!answer.ok || !answer.base64) return
      const mimeType = answer.mediaType || image.mimeType || 'image/png'
      dataUrls.set(key, `data:${mimeType};base64,${answer.base64}`)
      image.name ||= answer.name
    }
    image.url = dataUrls.get(key)!
  }

  return async function hydrateHistoryAttachmentImages(turn: ChatTurn): Promise<void> {
    const images = (turn.userMessage.images ?? []).filter(({ url }) => !url)
    await Promise.all(
      images.map(async (image) => {
        const { attachmentId } = image
        const warn = (error: unknown) => console.warn('[MsgStore] no picture:', attachmentId, error)
        // Caught for each picture, so that one failure neither stops the others nor rejects the
        // whole call.
        if (attachmentId) await readImage(image, attachmentId).catch(warn)
      }),
    )
  }
}
