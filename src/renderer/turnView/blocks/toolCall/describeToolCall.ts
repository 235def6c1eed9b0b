/*
 * Works out from a tool call block what its line shows and whether it can be clicked or unfolded.
 * The type found for the block gives label and icon, and the first location or diff gives the
 * file. That file then decides the click and, for file types, whether the line may unfold at all.
 */
import { cutText } from '../../../../shared/text/cutText'
import type { ToolCallBlockRecord } from '../../../conversation/chatTurn'
import { displayTypeOf } from './displayType'

const SUBTITLE_LENGTH = 60
/**
 * These must match the names in displayType.ts; a renamed type would drop out of the check below
 * without an error.
 */
const FILE_TYPES = ['read-file', 'write-file', 'delete-file']

const isDiff = (content: ToolCallBlockRecord['contents'][number]) => content.type === 'diff'

/** Other absolute paths are the agent's own files, which the user can't open. */
const isInWorkspace = (path: string) =>
  path !== '' && (!path.startsWith('/') || `${path}/`.startsWith('/workspace/'))

/**
 * An empty array or object counts as nothing, and so do null and 0, while 2 counts as output.
 */
function hasOutput(output: unknown): boolean {
  if (typeof output === 'string') return output.trim() !== ''
  if (typeof output === 'object' && output) return Object.keys(output).length > 0
  return Boolean(output)
}

const cut = (text: string) =>
  text.length > SUBTITLE_LENGTH ? `${cutText(text, SUBTITLE_LENGTH)}…` : text

/** What the line of a tool call shows, and what it does. */
export function describeToolCall(
  block: ToolCallBlockRecord,
  childCount: number,
  translate: (key: string) => string,
) {
  const { title, locations, contents, rawOutput } = block
  const type = displayTypeOf(block)
  const label = translate(type.labelKey)
  const diffPath = contents.find(isDiff)?.path
  // With the label 'Read file', the title 'Read file /workspace/a.md' leaves '/workspace/a.md'; a
  // title that begins otherwise stays whole.
  const untitled = title.startsWith(label) ? title.slice(label.length).trim() : title
  // Uses || and not ??, so that an empty first path falls back to the diff.
  const filePath = locations[0]?.path || diffPath || ''
  const canClickFile = isInWorkspace(filePath)
  const isGeneric = type.name === 'generic'
  // A missing path isn't clickable either, so such a read, write or delete can't be unfolded even
  // when it has output.
  const isInternalFileCall = FILE_TYPES.includes(type.name) && !canClickFile
  const hasExpandableContent = childCount > 0 || contents.length > 0 || hasOutput(rawOutput)

  return {
    icon: type.icon,
    label,
    isGeneric,
    /** On what the agent works: a path, a query, a command. */
    secondary: isGeneric ? 'Agent' : (locations[0]?.path ?? diffPath ?? untitled),
    subtitle: isGeneric ? cut(title) : '',
    clickPath: canClickFile && !isGeneric ? filePath : '',
    canToggle: !isInternalFileCall && (isGeneric || hasExpandableContent),
    hasExpandableContent,
  }
}

export const outputText = (output: unknown): string =>
  typeof output === 'string' ? output : output ? JSON.stringify(output, null, 2) : ''
