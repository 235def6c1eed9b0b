// The fields of a tool call as agents send them, brought into the form in which a block keeps them.
import type { ContentBlock } from '../../../shared/session'
import type { ToolCallContent, ToolCallLocation, ToolCallStatus } from '../chatTurn'

/** What a failed or stopped call names says nothing about files. */
export const isTrustworthyToolCall = (status?: ToolCallStatus): boolean =>
  status !== 'failed' && status !== 'cancelled'

type WireItem = Record<string, any> | null | undefined

function normalizeContent(item: WireItem): ToolCallContent {
  if (item?.type === 'diff')
    return {
      type: 'diff',
      path: item.path ?? '',
      newText: item.newText ?? '',
      ...(item.oldText !== undefined && { oldText: item.oldText }),
    }
  if (item?.type === 'terminal') return { type: 'terminal', terminalId: item.terminalId ?? '' }
  return { type: 'content', content: item?.content ?? { type: 'text', text: '' } }
}

export const normalizeToolCallContents = (contents: unknown): ToolCallContent[] =>
  Array.isArray(contents) ? contents.map(normalizeContent) : []

export const normalizeLocations = (locations: unknown): ToolCallLocation[] =>
  Array.isArray(locations)
    ? locations.map((location: WireItem) => ({
        path: location?.path ?? '',
        ...(location?.range !== undefined && { range: location.range }),
      }))
    : []

export const textOfContent = (item: ToolCallContent): string | undefined => {
  const text = item.type === 'content' && (item.content as Partial<{ text: string }>).text
  return typeof text === 'string' ? text : undefined
}

function mergeContent(before: ToolCallContent | undefined, item: ToolCallContent): ToolCallContent {
  const [start, more] = [before && textOfContent(before), textOfContent(item)]
  if (before?.type !== 'content' || start === undefined || more === undefined) return item
  return { type: 'content', content: { ...before.content, text: start + more } as ContentBlock }
}

/** Until a call has ended, each update brings the next piece of its texts. */
export function mergeToolCallContents(
  previous: ToolCallContent[] | undefined,
  incoming: ToolCallContent[] | undefined,
): ToolCallContent[] {
  if (!previous?.length) return incoming ?? []
  if (!incoming?.length) return previous
  const merged = incoming.map((item, place) => mergeContent(previous[place], item))
  return [...merged, ...previous.slice(merged.length)]
}
