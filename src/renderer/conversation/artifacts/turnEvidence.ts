import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
import { decoded } from '../../../shared/decoded'
import type { ChatTurn, ToolCallBlockRecord } from '../chatTurn'
import { firstText, outputOf } from './toolCallFields'

const textsIn = (value: unknown): string[] =>
  typeof value === 'string' ? [value] : Object.values(value ?? {}).flatMap(textsIn)

/** What the agent told its user. */
export const answerOf = ({ blocks }: ChatTurn): string =>
  blocks.flatMap((block) => (block.type === 'text' ? block.content : [])).join('\n')

const namedByCall = (call: ToolCallBlockRecord): string[] => [
  ...textsIn(call.rawInput),
  ...call.locations.map(({ path }) => path),
  ...call.contents.map((item) => (item.type === 'diff' ? item.path : '')),
  firstText(outputOf(call), ['path']) ?? '',
]

/** A name inside of another word is another name. */
const isApart = (text: string, start: number, end: number) =>
  !/[\w-]/.test(text[start - 1] ?? '') && !/\w/.test(text[end] ?? '')

/** A folder on the way to a file is not spoken of itself. */
const isPlace = (text: string, end: number) =>
  /^(?:$|[^/]|\/(?:$|[\s"'`*)\]}<>。，；：、）】]))/.test(text.slice(end, end + 2))

/** Tells which files a text names, by their own names or by those of their folders. */
export function readNames(text: string) {
  const evidence = `${text}\n${decoded(text)}`.toLowerCase()
  const folders = new Map<string, boolean>()

  function has(name: string, isMeant: (text: string, end: number) => boolean): boolean {
    if (!name) return false
    for (let at = evidence.indexOf(name); at >= 0; at = evidence.indexOf(name, at + 1)) {
      const end = at + name.length
      if (isApart(evidence, at, end) && isMeant(evidence, end)) return true
    }
    return false
  }
  function namesFolder(name: string): boolean {
    if (!folders.has(name)) folders.set(name, has(name, isPlace))
    return folders.get(name)!
  }
  const keyOf = (path: string) => normalizeArtifactPath(path).toLowerCase()
  const names = (path: string) => has(fileNameOf(keyOf(path)), () => true)
  return {
    names,
    namesPlaceOf: (path: string) =>
      keyOf(path).split('/').slice(0, -1).some(namesFolder) || names(path),
  }
}

/** In the cloud all conversations share a workspace; a turn's files are those that it speaks of. */
export const evidenceOf = (turn: ChatTurn) =>
  readNames(
    [
      answerOf(turn),
      ...turn.blocks.flatMap((block) => (block.type === 'tool_call' ? namedByCall(block) : [])),
    ].join('\n'),
  )
