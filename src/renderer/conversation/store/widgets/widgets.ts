import type { ChatTurn, TextBlockRecord, ToolCallBlockRecord, WidgetPayload } from '../../chatTurn'
import type { InvokeBlock } from '../../../markdown/invokeBlocks'
import type { Frame } from '../frame'
import { genBlockId } from '../ids'
import type { MessageStoreOptions } from '../options'
import type { SessionArtifacts } from '../sessionArtifacts'
import { textOf } from '../wire'
import { createInvokeSearch } from './inlineInvokes'
import { logWidgetPayload } from './logWidgetPayload'
import { filledTexts, isWidgetToolName, parseWidgetPayload, renderModeOf } from './widgetPayload'
import { createWidgetWrites } from './widgetWrites'

/** Texts come as a JSON list, or simply with commas between them. */
function readLoadingMessages(text = ''): string[] {
  try {
    return filledTexts(JSON.parse(text))
  } catch {
    const pieces = text.split(/[，,]/).map((piece) => piece.trim())
    return pieces.filter(Boolean)
  }
}

function readInvocation({ name, params }: InvokeBlock): WidgetPayload | undefined {
  const widgetCode = (params.widget_code ?? params.widgetCode ?? '').trim()
  if (!isWidgetToolName(name) || !widgetCode) return undefined
  const loadingMessages = readLoadingMessages(params.loading_messages ?? params.loadingMessages)
  return {
    title: params.title || name,
    widgetCode,
    renderMode: renderModeOf(widgetCode),
    ...(loadingMessages.length && { loadingMessages }),
  }
}

/** Recognises the small visuals of an agent, in the results of its tools and in its text. */
export function createWidgets(artifacts: SessionArtifacts, options: MessageStoreOptions) {
  const { persistHtmlWidget, waitForWidgetWrites } = createWidgetWrites(artifacts, options)
  const takeInvokes = createInvokeSearch()

  return {
    waitForWidgetWrites,

    takeToolWidget(turn: ChatTurn, call: ToolCallBlockRecord, { kind, update, meta }: Frame): void {
      const toolName = textOf(meta.toolName, update.toolName) ?? ''
      if (update.rawOutput == null) return
      if (!isWidgetToolName(toolName) && !isWidgetToolName(call.title)) return
      const widget = parseWidgetPayload(update.rawOutput)
      if (widget) {
        logWidgetPayload(kind, toolName, widget)
        call.widget = widget
        persistHtmlWidget(turn, widget)
      } else if (kind === 'tool_call_update')
        console.warn(
          '[Corvale][widget] tool_call update widget 解析失败',
          toolName,
          update.rawOutput,
        )
    },

    extractInlineWidgetInvokes(turn: ChatTurn, block: TextBlockRecord, piece: string): void {
      for (const invocation of takeInvokes(block, piece)) {
        const widget = readInvocation(invocation)
        if (!widget) continue
        const createdAt = Date.now()
        turn.blocks.push({
          id: genBlockId(),
          type: 'tool_call',
          toolCallId: `inline_${genBlockId()}`,
          title: widget.title,
          kind: 'other',
          status: 'completed',
          contents: [],
          locations: [],
          rawInput: invocation.params,
          parentToolUseId: block.parentToolUseId,
          createdAt,
          lastUpdateAt: createdAt,
          widget,
        })
        logWidgetPayload('inline invoke', invocation.name, widget)
        persistHtmlWidget(turn, widget)
      }
    },
  }
}

export type Widgets = ReturnType<typeof createWidgets>
