/*
 * Answers prompts by fixed rules, with no model behind them. A run takes the first of three routes
 * that fits: a `/play` script, a plan that the prompt asks for, or the general answer, which goes
 * through canvas card, persona, bound skill, attachments and file request in that order. Replies
 * leave through `speak`, in small pieces. Failed file work ends as a sentence to the user, whereas
 * an aborted turn is thrown on to the caller.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import type { Attachment } from '../attachments/attachments'
import { findPersona } from '../experts'
import { useTool } from '../tools/useTool'
import type { Agent, StopReason, Turn } from '../types'
import { promptText } from '../types'
import { say } from '../updates'
import { userWords } from '../userWords'
import { wantedForm } from './canvas/canvasPlays'
import {
  asksForNewOnly,
  lastGoodPlan,
  requestedPlan,
  sincePlan,
} from './canvas/conversationContent'
import { describeCanvas } from './canvas/describeCanvas'
import { readCanvasMessage } from './canvas/readCanvasMessage'
import { writeCard } from './canvas/writeCard'
import { writePlan } from './canvas/writePlan'
import { understand } from './fileRequests'
import { PLAYS } from './plays'
import { loadBoundSkill, skillsIn } from './skills'
import { textsFor } from './texts'
import type { ModelPlace, Texts } from './texts'
import { writeFile } from './writeFile'

/**
 * The `m` flag lets the command stand on any line of the words; the script ends where that line
 * ends.
 */
const PLAY = /^\/play\s+(.+)$/m

async function speak(turn: Turn, text: string): Promise<void> {
  const messageId = randomUUID()
  // Up to 12 UTF-16 units each, line breaks included: 30 of them go out as 12, 12 and 6. An empty
  // text matches nothing, hence the `[]`.
  for (const piece of text.match(/[\s\S]{1,12}/g) ?? []) {
    say(turn, piece, messageId)
    // Rejects as soon as the turn is aborted, which ends the loop and whatever awaits it.
    await wait(8, undefined, { signal: turn.signal })
  }
}

async function play(turn: Turn, script: string): Promise<StopReason> {
  let reason: StopReason = 'end_turn'
  // Steps run one after another. `a:b:c d` calls `a` with `b:c` and then `d` with an empty string,
  // because only the first colon separates.
  for (const step of script.trim().split(/\s+/)) {
    const [name = '', ...rest] = step.split(':')
    // Own keys only, so that a step called `toString` isn't found on the prototype. An unknown
    // step lists the plays, and the script goes on.
    if (!Object.hasOwn(PLAYS, name)) {
      await speak(turn, `/play: ${Object.keys(PLAYS).join(' ')}`)
      continue
    }
    // A play that returns nothing keeps the reason of the steps before it.
    reason = (await PLAYS[name]!(turn, rest.join(':'))) ?? reason
  }
  return reason
}

/**
 * A missing size counts as `0 B`; 1023 stays in bytes, and 1536 is rounded to `2 KB`.
 */
const sizeOf = ({ size = 0 }: Attachment) =>
  size < 1024 ? `${size} B` : `${Math.round(size / 1024)} KB`

function describe(attachment: Attachment, texts: Texts): string {
  const { name, path, picture, problem } = attachment
  if (problem) return texts.unreadable(name, problem)
  const size = sizeOf(attachment)
  return path && !picture ? texts.file(name, size, path) : texts.picture(name, size)
}

/** False when the skill can't be had: the user wants no answer without it. */
async function beginWithSkill(turn: Turn, texts: Texts): Promise<boolean> {
  try {
    const name = await loadBoundSkill(turn, promptText(turn.prompt))
    if (name) await speak(turn, texts.skill(name))
    return true
  } catch (error) {
    // An abort lands in this `catch` too. Thrown again, it isn't reported as a skill that failed.
    turn.signal.throwIfAborted()
    await speak(turn, texts.failed((error as Error).message))
    return false
  }
}

/** The expert whom the user asked answers by name, and shows which persona has arrived. */
async function introduce(turn: Turn, texts: Texts): Promise<void> {
  // A failed lookup counts as `null`, which the user is told about; `undefined` passes in silence.
  const persona = await findPersona(turn).catch(() => null)
  if (persona) await speak(turn, texts.expert(persona.name, persona.opening))
  else if (persona === null) await speak(turn, texts.noPersona)
}

async function answer(turn: Turn, text: string, modelPlace: ModelPlace): Promise<void> {
  const texts = textsFor(text)
  const canvas = readCanvasMessage(turn.prompt)
  // Whatever stands around a card would end up on the board.
  if (canvas?.card) return speak(turn, writeCard(canvas.card, canvas))
  await introduce(turn, texts)
  if (!(await beginWithSkill(turn, texts))) return
  const given = turn.attachments.map((one) => describe(one, texts)).join('\n')
  if (given) await speak(turn, texts.given(given))
  // Beside a canvas no agent writes files.
  if (canvas) return speak(turn, `${describeCanvas(canvas)}\n\n${texts.realModel[modelPlace]}`)
  const request = understand(text)
  if (!request) {
    const skills = skillsIn(turn.systemPrompt)
    const intro = `${texts.intro}\n\n${texts.realModel[modelPlace]}`
    return speak(turn, intro + (skills.length > 0 ? texts.skills(skills) : ''))
  }
  try {
    if (request.kind === 'list') {
      const { text: found } = await useTool(turn, 'glob', { pattern: '**/*' })
      // Without `await` a rejection would leave the function past the `catch` below.
      return await speak(turn, texts.listed(found))
    }
    const name = turn.workspace.nameOf(request.path)
    const file = { file_path: name }
    if (request.kind === 'read')
      return await speak(turn, texts.read(name, (await useTool(turn, 'read', file)).text))
    // A request without content writes the user's whole message into the file, and the explanation
    // then says so.
    await writeFile(turn, name, `${request.content || text}\n`)
    const explanation = request.content ? '' : `${texts.onlyWords}${texts.realModel[modelPlace]}`
    await speak(turn, texts.written(name) + explanation)
  } catch (error) {
    turn.signal.throwIfAborted()
    await speak(turn, texts.failed((error as Error).message))
  }
}

/** Answers without a model: says what it is, does simple file work, and plays messages on request. */
export const createPracticeAgent = (modelPlace: ModelPlace): Agent => ({
  models: [
    { id: 'practice', name: 'Practice', supportsImages: true, maxAllowedSize: 128_000 },
    { id: 'practice-long', name: 'Practice Long', maxAllowedSize: 1_000_000 },
  ],
  async run(turn) {
    // The script and the file request are sought in the user's own words, the plan in the whole
    // prompt text.
    const words = userWords(turn.prompt)
    const script = PLAY.exec(words)?.[1]
    if (script) return play(turn, script)
    const text = promptText(turn.prompt)
    const plan = requestedPlan(text)
    if (plan) {
      const { history } = turn
      // The form is read from `sincePlan(history)` even when the content comes from the entire
      // history.
      const content = asksForNewOnly(text) ? sincePlan(history, lastGoodPlan(text)) : history
      await writePlan(turn, plan, content, wantedForm(sincePlan(history)))
      return 'end_turn'
    }
    await answer(turn, words, modelPlace)
    return 'end_turn'
  },
})
