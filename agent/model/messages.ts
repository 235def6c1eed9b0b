import { nameOf } from '../attachments/attachments'
import type { Attachment } from '../attachments/attachments'
import { promptText } from '../types'
import type { PromptBlock, Turn } from '../types'
import type { ModelMessage } from './chatStream'

const INSTRUCTIONS = `You are an assistant for design work and design teaching.
You work in the folder /workspace with the tools that you are given, and put results there as files.
Files that the user attached lie in /workspace/attachments; pictures are shown to you.
Answer in the language of the user, briefly, and say where the results are.`

/** Pictures of earlier messages that the model sees again; each weighs as much as a page of text. */
const RECALLED_PICTURES = 4

function noteOf({ name, path, problem }: Attachment): string {
  if (problem) return `[Attached, but not readable: ${name} (${problem})]`
  return `[Attached: ${path ?? name}]`
}

function userMessage(text: string, attachments: Attachment[]): ModelMessage {
  const whole = [text, ...attachments.map(noteOf)].filter(Boolean).join('\n\n')
  const pictures = attachments.flatMap(({ picture }) => picture ?? [])
  if (pictures.length === 0) return { role: 'user', content: whole }
  const shown = pictures.map(({ mimeType, data }) => ({
    type: 'image_url',
    image_url: { url: `data:${mimeType};base64,${data}` },
  }))
  return { role: 'user', content: [{ type: 'text', text: whole }, ...shown] }
}

async function pastMessages({ history, receive }: Turn): Promise<ModelMessage[]> {
  const pictures = history.flatMap(({ attachments = [] }) => attachments)
  const recalled = new Set<PromptBlock>(
    pictures.filter(({ type }) => type === 'image').slice(-RECALLED_PICTURES),
  )
  return Promise.all(
    history.map(async ({ role, content, attachments = [] }) => {
      if (role === 'assistant') return { role, content }
      const again = attachments.filter((block) => recalled.has(block))
      const others = attachments.filter((block) => !recalled.has(block))
      const seen = await receive(again)
      return userMessage(content, [...others.map((block) => ({ name: nameOf(block) })), ...seen])
    }),
  )
}

/** What a model reads before it answers a turn. */
export async function messagesFor(turn: Turn): Promise<ModelMessage[]> {
  return [
    { role: 'system', content: [INSTRUCTIONS, turn.systemPrompt].filter(Boolean).join('\n\n') },
    ...(await pastMessages(turn)),
    userMessage(promptText(turn.prompt), turn.attachments),
  ]
}
