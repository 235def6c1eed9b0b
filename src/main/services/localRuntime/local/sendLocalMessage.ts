/*
 * Converts the input of one message into content for the runtime, uploading files on the way, and
 * passes it to the runtime's `query`. A refusal is recognised by the error's message and code, and
 * the second attempt converts the original input again with `forceReceipt` set.
 */
import type { ModelSelection } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import type { ContentBlock } from '../../../../shared/session'
import { toZuvContent } from '../content/toZuvContent'
import type { ContentContext } from '../content/toZuvContent'
import type { Query, ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'

const PICTURE_REFUSED =
  /attachment[-_]invalid|IMAGE_TOO_LARGE|IMAGE_INVALID|IMAGE_TYPE_MISMATCH|does not match its bytes|image prompts were not advertised|inline image|inputModalities/i

export interface Message extends Omit<Query, 'content' | 'model'> {
  input: string | ContentBlock[]
  model: ModelSelection
  places: Omit<ContentContext, 'forceReceipt' | 'upload'>
}

/**
 * Sends a message. When the model takes no pictures, it goes once more with files in their place. That isn't
 * remembered: users say of their own models at any time whether these see.
 */
export async function sendLocalMessage(
  runtime: ZuvRuntimeInstance,
  { input, places, ...query }: Message,
  signal: AbortSignal,
): Promise<{ ended: Promise<void> }> {
  const { sessionKey, cwd } = query
  const hasImage = typeof input !== 'string' && input.some(({ type }) => type === 'image')

  async function send(forceReceipt: boolean) {
    const upload = (name: string, bytes: Uint8Array) => {
      signal.throwIfAborted()
      return runtime.uploadFileBinary({ sessionKey, cwd, name, bytes })
    }
    const content = await toZuvContent(input, { ...places, forceReceipt, upload })
    // Content without uploads never reaches the check above, so a stop during conversion is caught
    // here, before the message goes out.
    signal.throwIfAborted()
    return runtime.query({ ...query, content }, signal)
  }

  try {
    return await send(false)
  } catch (error) {
    const text = `${messageOf(error)} ${(error as { code?: unknown }).code}`
    // Text alone can't be helped by a second attempt, so its error goes straight to the caller, as
    // does any error of that attempt.
    if (!hasImage || !PICTURE_REFUSED.test(text)) throw error
    return send(true)
  }
}
