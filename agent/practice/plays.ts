/*
 * Holds the table of plays, each of which sends a turn one kind of message or behaviour without a
 * model. A play gets the turn and the text of its argument, sends its updates through the turn or
 * the shared helpers, and may return the reason for which the turn stops. Tool calls are wrapped
 * in withTool or go through useTool, and waits follow the turn's signal, so a cancelled turn ends
 * them.
 */
import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { writeWhole } from '../../src/files/writeWhole'
import type { ModelNotice, ModelTrouble } from '../../src/shared/errors/modelTrouble'
import { askUser } from '../tools/askUserQuestion'
import { useTool } from '../tools/useTool'
import type { StopReason, Turn } from '../types'
import { say, showPlan, think, withTool } from '../updates'
import { CANVAS_PLAYS } from './canvas/canvasPlays'
import { LOCAL_PLAYS } from './localPlays'
import { laySamples } from './samplesPlay'
import { writeFile } from './writeFile'
import { POSTER, WRITTEN_PLAYS } from './written'

/**
 * A play that returns nothing leaves the stop reason to its caller.
 */
export type Play = (turn: Turn, argument: string) => Promise<StopReason | void>

/**
 * Rejects as soon as the turn's signal aborts, which also ends the play that awaits it.
 */
const pause = (turn: Turn, ms: number) => wait(ms, undefined, { signal: turn.signal })

/** No agent has a tool for this, but other agents do. */
async function removeFile(turn: Turn, file: string): Promise<void> {
  const path = turn.workspace.nameOf(file)
  const call = { name: 'Delete', title: path, kind: 'delete', path, input: { path } } as const
  await withTool(turn, call, async () => {
    // The removal comes before the report, so a file that could not be removed is not reported as
    // deleted.
    await rm(await turn.workspace.reach(file, 'write'))
    turn.file(path, 'deleted')
    return { value: undefined }
  })
}

const CHART =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"><rect x="20" y="40" width="60" height="60" fill="#1dc78a"/><rect x="120" y="0" width="60" height="100" fill="#4a7dff"/></svg>'

/** Every kind of message that an agent can send, each by its name. */
export const PLAYS: Record<string, Play> = {
  ...WRITTEN_PLAYS,
  ...LOCAL_PLAYS,
  ...CANVAS_PLAYS,

  async text(turn, argument) {
    // "3x4" sends three pieces padded to four characters, the first being "0 ··". Missing, zero or
    // unreadable numbers become undefined and so take the defaults.
    const [count = 20, size = 12] = argument.split('x').map((part) => Number(part) || undefined)
    // One id for the whole loop, which marks the pieces as parts of a single message.
    const messageId = randomUUID()
    for (let index = 0; index < count; index++) {
      say(turn, `${index} `.padEnd(size, '·'), messageId)
      // Lets the stream breathe, as a model's answer does.
      if (index % 100 === 99) await pause(turn, 0)
    }
  },

  async thinking(turn) {
    for (const piece of ['先看看任务的要求，', '再决定需要哪些文件，', '最后给出结果。']) {
      think(turn, piece)
      await pause(turn, 20)
    }
  },

  async plan(turn) {
    const steps = ['整理需求', '画出草图', '写说明文档']
    // Runs once more than there are steps: the first round shows step one in progress, and the
    // fourth shows all three completed.
    for (let done = 0; done <= steps.length; done++) {
      const statusOf = (index: number) =>
        index < done ? 'completed' : index === done ? 'in_progress' : 'pending'
      showPlan(
        turn,
        steps.map((content, index) => ({ content, status: statusOf(index) })),
      )
      await pause(turn, 20)
    }
  },

  async tools(turn) {
    const file = { file_path: 'practice/notes.md' }
    // The order matters: the edit needs the word "first" written here, the read and the search
    // need the file, and the removal comes last.
    await writeFile(turn, file.file_path, '# Notes\n\nfirst\n')
    await useTool(turn, 'edit', { ...file, old_string: 'first', new_string: 'second' })
    await useTool(turn, 'read', file)
    await useTool(turn, 'glob', { pattern: '**/*.md' })
    await removeFile(turn, file.file_path)
    await withTool(
      turn,
      { name: 'Task', title: 'Nested work', kind: 'think', input: { prompt: 'look' } },
      async (parentId) => {
        // The id that the outer call passes in marks this call as its child.
        const call = { name: 'Bash', title: 'echo nested', kind: 'execute', parentId } as const
        await withTool(turn, call, async () => ({ value: undefined, text: 'nested' }))
        return { value: undefined, text: 'done' }
      },
    )
    const fetch = { name: 'WebFetch', title: 'https://example.com', kind: 'fetch' } as const
    // Shows a tool call that fails; the error is caught afterwards so that the play itself ends
    // normally.
    await withTool(turn, fetch, async () => {
      throw new Error('no network')
    }).catch(() => {})
  },

  /** A command writes a file without telling so, as scripts do. */
  async script(turn, name) {
    const file = name || 'report.md'
    const command = `python make.py ${file}`
    const call = { name: 'Bash', title: command, kind: 'execute', input: { command } } as const
    await withTool(turn, call, async () => {
      // Writes directly, without turn.file or the write tool, so nothing in this play announces
      // the file.
      writeWhole(await turn.workspace.reach(file, 'write'), `# ${file}\n`)
      return { value: undefined }
    })
  },

  async question(turn) {
    // Each answer is found under the id of its question, here as answers.style.
    const answers = await askUser(turn, [
      {
        id: 'style',
        question: '想要哪种风格？',
        header: '风格',
        options: [
          { label: '简约', value: 'plain', description: '留白多，颜色少' },
          { label: '活泼', value: 'lively', description: '颜色多，形状圆' },
        ],
      },
    ])
    say(turn, answers ? `收到：${answers.style}` : '好的，先不决定。')
  },

  /** One to choose, several to choose, and one to write. */
  async questions(turn) {
    const answers = await askUser(turn, [
      {
        id: 'format',
        question: '海报用什么版式？',
        header: '版式',
        options: [
          { label: '竖版', value: 'portrait', description: '适合走廊' },
          { label: '横版', value: 'landscape', description: '适合屏幕' },
        ],
      },
      {
        id: 'colours',
        question: '想用哪些颜色？',
        header: '颜色',
        multiSelect: true,
        options: ['绿色', '蓝色', '白色'].map((label) => ({ label, value: label })),
      },
      { id: 'title', question: '标题写什么？', header: '标题' },
    ])
    // Without answers there is nothing to list, and Object.entries would throw on undefined or
    // null, hence the empty object. With them, the text reads like "format=portrait；title=Hello".
    const given = Object.entries(answers ?? {}).map(([id, answer]) => `${id}=${answer}`)
    say(turn, answers ? `收到：${given.join('；')}` : '好的，先不决定。')
  },

  async commands(turn) {
    turn.emit({
      sessionUpdate: 'available_commands_update',
      availableCommands: [{ name: 'play', description: 'Plays a kind of message', input: null }],
    })
  },

  async usage(turn) {
    turn.emit({ sessionUpdate: 'usage_update', used: 12_000, size: 200_000 })
  },

  /** A picture within the turn; with "html" a page that is kept as a file. */
  async widget(turn, mode) {
    const title = '问卷结果'
    // The widget travels as JSON in the text of the tool's result, and its type field tells what
    // it is.
    const result = {
      type: 'visualizer_show_widget_result',
      title,
      widget_code: mode === 'html' ? `<h1>${title}</h1><p>A 3，B 5</p>` : CHART,
    }
    const call = { name: 'show_widget', title, kind: 'other', input: { title } } as const
    await withTool(turn, call, async () => ({ value: undefined, text: JSON.stringify(result) }))
  },

  async artifact(turn) {
    await writeFile(turn, 'practice/poster.svg', POSTER)
  },

  samples: laySamples,

  /** Ends for the given reason. */
  stop: async (_turn, reason) => reason || 'end_turn',

  async refusal(turn) {
    say(turn, '这个请求我不能完成。')
    // The text alone would look like a normal answer; the returned reason is what marks the
    // refusal.
    return 'refusal'
  },

  async error(turn, argument) {
    // Without an argument the failure carries a status and a JSON body, the latter with a message
    // in Chinese.
    turn.fail(argument || '500 {"message_zh":"模型服务暂时出错。"}')
    return 'error'
  },

  /** Fails as a model does whose service refuses, as in "trouble:unpaid". */
  async trouble(turn, trouble) {
    // The cast does not check the word: it is passed on just as the script gave it.
    turn.fail('400 Practice refuses this', trouble as ModelTrouble)
    return 'error'
  },

  /** Answers without something of the user's, as in "notice:prompt_cut". */
  async notice(turn, notice) {
    turn.tell(notice as ModelNotice)
    say(turn, '没有用到全部内容')
  },

  async late(turn) {
    say(turn, '结束之前')
    // Only registered here; the callback is left to run once the turn has ended, so its text
    // follows the end.
    turn.afterEnd(() => say(turn, '结束之后'))
  },

  async unfinished(turn) {
    say(turn, '这一轮没有结尾')
    turn.forgetEnd()
  },

  /** Says nothing until it is cancelled. */
  async silence(turn) {
    // The longest delay that Node's timers accept, nearly 25 days; a larger one would be cut to 1
    // ms and end the silence at once.
    await pause(turn, 2 ** 31 - 1)
  },

  /** Goes on for the given time, a piece every 50 ms. */
  async slow(turn, argument) {
    // The time is checked before each piece, so the default of two seconds gives at most about 40
    // pieces, and the last pause may run slightly past the end.
    const end = Date.now() + (Number(argument) || 2_000)
    while (Date.now() < end) {
      say(turn, '.')
      await pause(turn, 50)
    }
  },
}
