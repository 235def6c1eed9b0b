import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { fileTools } from '../fileTools'
import type { Agent, StopReason, Turn } from '../types'
import { promptText } from '../types'
import { say } from '../updates'
import { userWords } from '../userWords'
import { sandboxPath } from '../workspace'
import { understand } from './fileRequests'
import { PLAYS } from './plays'

const PLAY = /^\/play\s+(.+)$/m

const TEXTS = {
  zh: {
    listed: (count: number) => `工作区里有 ${count} 个条目，见上方列表。`,
    read: (path: string, text: string) => `${path} 的内容：\n\n\`\`\`\n${text}\n\`\`\``,
    written: (path: string) => `已写好 ${path}。`,
    failed: (reason: string) => `没有成功：${reason}`,
    intro: `我是内置的练习助手：没有接入语言模型，只会做简单的文件工作。\n\n可以这样试试：\n\n- 「新建 brief.md 内容：为图书馆设计一张海报」\n- 「读取 brief.md」\n- 「列出文件」\n\n设置 \`AGENT_MODEL_URL\`、\`AGENT_MODEL_KEY\` 和 \`AGENT_MODEL\` 后，这里会由真正的模型来回答。`,
  },
  en: {
    listed: (count: number) => `The workspace holds ${count} entries, listed above.`,
    read: (path: string, text: string) => `${path} reads:\n\n\`\`\`\n${text}\n\`\`\``,
    written: (path: string) => `${path} is written.`,
    failed: (reason: string) => `That did not work: ${reason}`,
    intro: `I am the built-in practice agent: no language model is connected, so I only do simple file work.\n\nTry one of these:\n\n- "Create brief.md with a poster for the library"\n- "Read brief.md"\n- "List the files"\n\nOnce \`AGENT_MODEL_URL\`, \`AGENT_MODEL_KEY\` and \`AGENT_MODEL\` are set, a real model answers here.`,
  },
}

async function speak(turn: Turn, text: string): Promise<void> {
  const messageId = randomUUID()
  for (const piece of text.match(/[\s\S]{1,12}/g) ?? []) {
    say(turn, piece, messageId)
    await wait(8, undefined, { signal: turn.signal })
  }
}

async function play(turn: Turn, script: string): Promise<StopReason> {
  let reason: StopReason = 'end_turn'
  for (const step of script.trim().split(/\s+/)) {
    const [name = '', ...rest] = step.split(':')
    if (!Object.hasOwn(PLAYS, name)) {
      await speak(turn, `/play: ${Object.keys(PLAYS).join(' ')}`)
      continue
    }
    reason = (await PLAYS[name]!(turn, rest.join(':'))) ?? reason
  }
  return reason
}

async function answer(turn: Turn, text: string): Promise<void> {
  const isEnglish = /[a-z]/i.test(text) && !/[\u4e00-\u9fff]/.test(text)
  const texts = isEnglish ? TEXTS.en : TEXTS.zh
  const request = understand(text)
  if (!request) return speak(turn, texts.intro)
  const files = fileTools(turn)
  try {
    if (request.kind === 'list') {
      const entries = await files.list('/workspace')
      return await speak(turn, texts.listed(entries.length))
    }
    const path = sandboxPath(request.path)
    if (request.kind === 'read') return await speak(turn, texts.read(path, await files.read(path)))
    await files.write(path, `${request.content}\n`)
    await speak(turn, texts.written(path))
  } catch (error) {
    turn.signal.throwIfAborted()
    await speak(turn, texts.failed((error as Error).message))
  }
}

/** Answers without a model: says what it is, does simple file work, and plays messages on request. */
export const practiceAgent: Agent = {
  models: [
    { id: 'practice', name: 'Practice', supportsImages: true, maxAllowedSize: 128_000 },
    { id: 'practice-long', name: 'Practice Long', maxAllowedSize: 1_000_000 },
  ],
  async run(turn) {
    const text = promptText(turn.prompt)
    const script = PLAY.exec(text)?.[1]
    if (script) return play(turn, script)
    await answer(turn, userWords(turn.prompt))
    return 'end_turn'
  },
}
