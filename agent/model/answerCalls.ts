import type { Output } from '../tools/tool'
import { useTool } from '../tools/useTool'
import type { ToolRequest, Turn } from '../types'
import type { ModelReply } from './answer/reply'
import type { BegunCalls } from './begunCalls'
import { countRepeats } from './countRepeats'
import { picturesMessage, toolMessage } from './talk/messages'
import type { Talk } from './talk/talk'

/** Of the same calls in a row, as when a model waits for something. */
const MOST_REPEATS = 20
const ODD_REPEATS = 3

/** Told with what came of its calls, the last of which ends in its middle. */
const CUT_OFF = '\n(Your answer was cut off: it was too long. Write long files in parts.)'
const REPEATED =
  '\n(You have done just this before, and it came to the same. Go on with something else.)'

/** What went wrong is told to the model, which may find another way. */
async function runTool(
  turn: Turn,
  { name, arguments: args }: ToolRequest,
  shownAs: () => string | undefined,
): Promise<Output> {
  turn.signal.throwIfAborted()
  try {
    return await useTool(turn, name, JSON.parse(args || '{}') ?? {}, shownAs)
  } catch (error) {
    turn.signal.throwIfAborted()
    return { text: `Failed: ${(error as Error).message}` }
  }
}

/** Does what a model asks for, and tells it what came of that. */
export function createCallAnswers(turn: Turn, talk: Talk, begun: BegunCalls) {
  const repeatsOf = countRepeats()

  /** False once the model goes round in circles. */
  return async ({ toolCalls, finishReason }: ModelReply): Promise<boolean> => {
    const outputs: Output[] = []
    for (const call of toolCalls) outputs.push(await runTool(turn, call, () => begun.take(call.id)))
    begun.release()
    const repeats = repeatsOf(
      toolCalls,
      outputs.map(({ text }) => text),
    )
    const hint = finishReason === 'length' ? CUT_OFF : repeats >= ODD_REPEATS ? REPEATED : ''
    for (const [index, { id, name }] of toolCalls.entries())
      talk.add(toolMessage(id, name, outputs[index]!.text + hint))
    // In the form of some services the answer of a tool can only be text.
    const pictures = outputs.flatMap((output) => output.pictures ?? [])
    if (pictures.length > 0) talk.add(picturesMessage(pictures))
    return repeats < MOST_REPEATS
  }
}
