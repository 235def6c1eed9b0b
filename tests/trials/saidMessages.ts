import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { openCanvas } from '../support/openCanvas'
import { canvasOf } from './canvasSpeaker'
import { openTask } from './speaker'

export interface Said {
  text: string
  /** Or the key of a canvas. */
  taskId: string
  how: string
  /** What a command makes of it. */
  file?: string
  /** What happened to it on its way. */
  fate: string
  /** Its answer was asked for once more, or that of another one in its task. */
  mayRepeat?: boolean
}

const COMPOSER = ':is(.app-prompt-input__textarea, .learning-input__editor)'
/** Agents that were at work have finished by then. */
const PATIENCE_MS = 20_000

interface ShownTurn {
  asked: string
  /** Answered, marked as unsent, or shown as broken off. */
  isSettled: boolean
  /** Its agent says this once its commands have run. */
  hasWorked: boolean
  files: string[]
}

const turnsOnScreen = (page: Page): Promise<ShownTurn[]> =>
  page.$$eval('[data-turn-id]', (turns) =>
    turns.map((turn) => ({
      asked: turn.querySelector('.user-bubble')?.textContent ?? '',
      isSettled:
        turn.querySelector(
          '.error-block, .sandbox-text-block, .message-group__state:not([role])',
        ) !== null,
      hasWorked: turn.querySelector('.sandbox-text-block')?.textContent.includes('/play:') ?? false,
      files: [...turn.querySelectorAll('.artifact-slot-panel__name')].map(
        ({ textContent }) => textContent,
      ),
    })),
  )

function judge({ text, file, mayRepeat }: Said, turns: ShownTurn[]): string | undefined {
  const own = turns.filter(({ asked }) => asked.includes(text))
  if (own.length === 0) return 'is lost'
  if (own.length > 1 && !mayRepeat) return `is there ${own.length} times`
  const areSettled = own.every(({ isSettled }) => isSettled)
  if (!areSettled) return 'is neither answered nor marked as unsent'
  const isFileLost = file && own.some(({ hasWorked, files }) => hasWorked && !files.includes(file))
  return isFileLost ? `has no card of ${file}` : undefined
}

async function judgeTask(page: Page, taskId: string, said: Said[]): Promise<string[]> {
  await (canvasOf(taskId) ? openCanvas(page, canvasOf(taskId)) : openTask(page, taskId))
  const until = Date.now() + PATIENCE_MS
  for (;;) {
    const turns = await turnsOnScreen(page)
    // What still waited when its author left the page is back where it was written.
    const returned = await page.$eval(COMPOSER, ({ textContent }) => textContent ?? '')
    const found = said.flatMap((one) => {
      if (returned.includes(one.text)) return []
      const problem = judge(one, turns)
      return problem ? [`${one.text} ${problem} (${one.how}, ${one.fate})`] : []
    })
    if (found.length === 0 || Date.now() > until) return found
    await wait(200)
  }
}

/** Whatever was said and is not as it should be, task by task while each is open. */
export async function* findProblems(page: Page, said: Said[]): AsyncGenerator<string[]> {
  const listed = await page.evaluate(() =>
    window.UserStorage!.get<{ id: string }[]>('tasks_v2', [])!.map(({ id }) => id),
  )
  for (const taskId of new Set(said.map((one) => one.taskId))) {
    const own = said.filter((one) => one.taskId === taskId)
    if (!canvasOf(taskId) && !listed.includes(taskId))
      yield [`The task of ${own[0]!.text} is not in the list`]
    yield await judgeTask(page, taskId, own)
  }
}
