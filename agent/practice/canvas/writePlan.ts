/*
 * Builds a plan, writes it as JSON to the given file and tells the user how many items each module
 * got. The form, such as "late:5000", chooses a fault and its argument; an unknown or empty form
 * gives a sound plan at once.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { writeWhole } from '../../../src/files/writeWhole'
import type { ChatMessage, Turn } from '../../types'
import { say } from '../../updates'
import { writeFile } from '../writeFile'
import { buildPlan } from './buildPlan'
import { sentencesOf } from './conversationContent'

const LATE_MS = 400
const SLOW_MS = 3_000

/** Writes the plan of a canvas; its form tells what is to be wrong with it. */
export async function writePlan(
  turn: Turn,
  file: string,
  history: ChatMessage[],
  form: string,
): Promise<void> {
  const [fault, argument] = form.split(':')
  // One Chinese character in the user's sentences makes the plan Chinese; no sentences at all make
  // it English.
  const isEnglish = !/[\u4e00-\u9fff]/.test(sentencesOf(history).join(''))
  const plan = buildPlan(fault === 'empty' ? [] : history, isEnglish)
  const json = JSON.stringify(plan, null, 2)
  if (fault === 'slow') await wait(Number(argument) || SLOW_MS, undefined, { signal: turn.signal })
  if (fault === 'late') {
    // Reaching the file happens inside the async function, so that its failure also lands in the
    // catch below.
    const write = async () => writeWhole(await turn.workspace.reach(file, 'write'), json)
    // Its task may be gone by then, which must not end this process.
    const writeLate = () => void write().catch((error: Error) => console.error(error.message))
    turn.afterEnd(() => void setTimeout(writeLate, Number(argument) || LATE_MS))
  } else {
    // Cutting nine characters takes the closing brace with it, so the broken form cannot be
    // parsed.
    const content =
      { fenced: `\`\`\`json\n${json}\n\`\`\``, broken: json.slice(0, -9) }[fault!] ?? json
    await writeFile(turn, file, content)
  }
  const counts = plan.modules.map(
    ({ title, cards, images }) => `- ${title}: ${cards.length + images.length}`,
  )
  const [done, nothing] = isEnglish
    ? ['Organized:', 'There is nothing to organize.']
    : ['整理好了：', '没有可以整理的内容。']
  say(turn, counts.length > 0 ? `${done}\n\n${counts.join('\n')}` : nothing)
}
