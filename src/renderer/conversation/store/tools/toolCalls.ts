/*
 * Folds tool call frames into one block for each call. A tool_call frame ends streaming prose,
 * goes to the question handlers if it asks the user something, and otherwise refreshes the known
 * block or begins a new one. An update needs an identifier, is offered to the question handlers
 * first, and then changes the block that it names or the newest one still running. Widgets see a
 * block only after its fields are set.
 */
import type { ChatTurn, ToolCallBlockRecord, ToolCallContent } from '../../chatTurn'
import {
  mergeToolCallContents,
  normalizeLocations,
  normalizeToolCallContents,
  textOfContent,
} from '../../artifacts'
import { addBlock, findBlock, findLastBlock } from '../blocks'
import type { Frame } from '../frame'
import { genBlockId } from '../ids'
import {
  closeOpenTextInScope,
  closeOpenThinkingInScope,
  finishStreamingText,
  finishStreamingThinking,
} from '../prose/proseBlocks'
import { handleQuestionCall, handleQuestionUpdate } from '../questions/questionCalls'
import { isQuestionToolCall } from '../questions/questionTool'
import { textOf } from '../wire'
import type { Widgets } from '../widgets/widgets'
import { isRunning } from './isRunning'

const UNKNOWN_TITLE = 'Unknown Tool'

/** A field counts as told as soon as it is there, even with nothing in it. */
const rawFields = (update: Frame['update']) => ({
  ...('rawInput' in update && { rawInput: update.rawInput }),
  ...('rawOutput' in update && { rawOutput: update.rawOutput }),
})

/**
 * Fields that are missing or empty are left out, so that spreading the result keeps the status,
 * title and kind already known.
 */
const namedFields = ({ status, title, kind }: Frame['update']) => ({
  ...(textOf(status) && { status: textOf(status) }),
  ...(textOf(title) && { title: textOf(title) }),
  ...(textOf(kind) && { kind: textOf(kind) }),
})

/** How a tool ends is in its last lines: a command first tells all that it did. */
const reasonIn = (contents: ToolCallContent[]): string =>
  contents
    .map((content) => textOfContent(content) ?? '')
    .join('\n')
    .trim()
    .split('\n')
    .slice(-2)
    .join('\n')

const idOf = ({ update }: Frame) => textOf(update.toolCallId, update.id)

/** A call that is told twice; without an identifier its title and kind have to do. */
function findKnownCall(turn: ChatTurn, frame: Frame): ToolCallBlockRecord | undefined {
  // With an identifier only that decides, even if the titles differ. Without one, two calls of the
  // same title and kind share a block.
  const id = idOf(frame)
  const { title = UNKNOWN_TITLE, kind } = frame.update
  return findBlock(turn, 'tool_call', (call) =>
    id ? call.toolCallId === id : call.title === title && call.kind === kind,
  )
}

/** Keeps one block for each tool call and follows what the agent tells of it. */
export function createToolCallHandlers({ takeToolWidget }: Pick<Widgets, 'takeToolWidget'>) {
  function beginCall(turn: ChatTurn, frame: Frame): void {
    const { update, scope } = frame
    // Only prose of the call's own scope is closed, so that text above a nested call can go on.
    closeOpenTextInScope(turn, scope)
    closeOpenThinkingInScope(turn, scope)
    const createdAt = Date.now()
    // The order of the spreads matters: a told title wins over the name, and a told status over
    // 'pending'. A call without an identifier gets a generated one.
    const call = addBlock<ToolCallBlockRecord>(turn, {
      id: genBlockId(),
      type: 'tool_call',
      toolCallId: idOf(frame) ?? genBlockId(),
      title: textOf(update.name) ?? UNKNOWN_TITLE,
      status: 'pending',
      ...namedFields(update),
      contents: normalizeToolCallContents(update.content),
      locations: normalizeLocations(update.locations),
      ...rawFields(update),
      parentToolUseId: scope,
      createdAt,
      lastUpdateAt: createdAt,
    })
    takeToolWidget(turn, call, frame)
  }

  return {
    handleToolCall(turn: ChatTurn, frame: Frame): void {
      // Streaming ends for every tool_call frame, also for a question or a call that is already
      // known.
      finishStreamingText(turn)
      finishStreamingThinking(turn)
      if (isQuestionToolCall(frame)) return handleQuestionCall(turn, frame)
      const known = findKnownCall(turn, frame)
      if (!known) return beginCall(turn, frame)
      const { update } = frame
      // A call told again replaces its raw input and output; only updates append to streamed
      // input.
      Object.assign(known, namedFields(update), rawFields(update))
      if (update.content) known.contents = normalizeToolCallContents(update.content)
      if (update.locations) known.locations = normalizeLocations(update.locations)
    },

    handleToolCallUpdate(turn: ChatTurn, frame: Frame): void {
      const { update } = frame
      const id = idOf(frame)
      if (!id || handleQuestionUpdate(turn, frame)) return
      // The search by identifier goes first and takes the last match. If it fails, the newest
      // running call gets the update and takes over its identifier, so that the next update finds
      // it directly.
      const call =
        findLastBlock(turn, 'tool_call', ({ toolCallId }) => toolCallId === id) ??
        findLastBlock(turn, 'tool_call', isRunning)
      if (!call) return
      // The input is held back from the assignment below, which would otherwise overwrite the text
      // that the new piece has to be joined to.
      const { rawInput: input, ...fields } = rawFields(update)
      Object.assign(call, namedFields(update), fields, { toolCallId: id, lastUpdateAt: Date.now() })
      if ('rawInput' in update)
        // Input that streams comes as the next piece of a text.
        call.rawInput =
          typeof input === 'string' && typeof call.rawInput === 'string'
            ? call.rawInput + input
            : input
      if (update.content) {
        const contents = normalizeToolCallContents(update.content)
        // A final update carries the whole result, so it replaces what had streamed; merging would
        // show the output twice. Earlier updates are merged into the contents so far.
        const isFinal = update.status === 'completed' || update.status === 'failed'
        call.contents = isFinal ? contents : mergeToolCallContents(call.contents, contents)
        if (update.status === 'failed') call.errorMessage = reasonIn(contents)
      }
      if (update.locations) call.locations = normalizeLocations(update.locations)
      // Comes last, so that the widget is taken from the block with its new input and contents.
      takeToolWidget(turn, call, frame)
    },
  }
}
