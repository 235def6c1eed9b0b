import os from 'node:os'
import path from 'node:path'
import { useTool } from '../tools/useTool'
import type { Turn } from '../types'
import { say } from '../updates'
import type { Play } from './plays'

/** A script has no blanks within a step, so a colon stands for each. */
const withBlanks = (argument: string) => argument.replaceAll(':', ' ')

/** Says what came of a tool, as any agent would. */
async function tell(turn: Turn, tool: string, args: object): Promise<void> {
  const outcome = await useTool(turn, tool, args).catch((error: Error) => {
    turn.signal.throwIfAborted()
    return error.message
  })
  say(turn, typeof outcome === 'string' ? outcome : outcome.text)
}

/** What only an agent on the user's own machine can do. */
export const LOCAL_PLAYS: Record<string, Play> = {
  /** Runs a command such as "command:echo:hello". */
  async command(turn, command) {
    const shell = turn.tools.find(({ kind }) => kind === 'execute')?.name ?? 'bash'
    await tell(turn, shell, { command: withBlanks(command) || 'echo hello' })
  },

  /** Searches the web, as in "search:library:posters". */
  search: (turn, query) => tell(turn, 'web_search', { query: withBlanks(query) || '海报' }),

  /** Wants to write where it may not without asking. */
  async approval(turn) {
    const file = path.join(os.tmpdir(), 'practice-note.md')
    await tell(turn, 'write', { file_path: file, content: '# Outside\n' })
  },

  /** Plans first, and has the plan reviewed. */
  async review(turn) {
    await useTool(turn, 'enter_plan_mode', { reason: 'The task is large' })
    await tell(turn, 'exit_plan_mode', {
      plan: '# 海报\n\n1. 整理需求\n2. 画出草图\n3. 写说明文档',
    })
  },

  /** Another agent plays the rest, as in "subagent:text:3x4". */
  async subagent(turn, script) {
    const prompt = script ? `/play ${script}` : '列出文件'
    await tell(turn, 'task', { description: '练习', prompt })
  },
}
