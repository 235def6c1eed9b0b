import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ArtifactEdit, ToolCallBlockRecord, TurnArtifact } from '../chatTurn'
import { asRecord, firstText } from './toolCallFields'

interface FileEdit {
  path: string
  edit: ArtifactEdit
}

function readInput(input: unknown): Record<string, unknown> | undefined {
  if (typeof input !== 'string') return asRecord(input)
  try {
    return asRecord(JSON.parse(input))
  } catch {
    return undefined
  }
}

/** The first of some fields that is there, empty or not. */
const firstPresent = (fields: Record<string, unknown>, names: string[]) =>
  names.map((name) => fields[name]).find((value) => value !== undefined && value !== null)

/** An edit tool that reports no changes of its own still says what it was told to write. */
function editFromInput({ rawInput, locations }: ToolCallBlockRecord): FileEdit[] {
  const input = readInput(rawInput)
  if (!input) return []
  const path = firstText(input, ['file_path', 'filePath', 'path']) || locations[0]?.path
  const newText = firstPresent(input, ['new_string', 'newString', 'newText', 'content'])
  const oldText = firstPresent(input, ['old_string', 'oldString', 'oldText'])
  if (!path || typeof newText !== 'string') return []
  return [{ path, edit: { oldText: typeof oldText === 'string' ? oldText : '', newText } }]
}

function editsOfCall(call: ToolCallBlockRecord): FileEdit[] {
  const edits = call.contents.flatMap((item): FileEdit[] => {
    if (item.type !== 'diff') return []
    const path = item.path || call.locations[0]?.path
    const { oldText, newText = '' } = item
    return path ? [{ path, edit: { ...(oldText !== undefined && { oldText }), newText } }] : []
  })
  return edits.length === 0 && call.kind === 'edit' ? editFromInput(call) : edits
}

/** What the calls of a turn changed in each file, in the order in which they did. */
export function recordEdits(calls: ToolCallBlockRecord[]) {
  const byKey = new Map<string, ArtifactEdit[]>()
  for (const { path, edit } of calls.flatMap(editsOfCall)) {
    const key = normalizeArtifactPath(path)
    if (key) byKey.set(key, [...(byKey.get(key) ?? []), edit])
  }

  return {
    attachTo(artifact: TurnArtifact): void {
      const edits = byKey.get(normalizeArtifactPath(artifact.path))
      if (edits) artifact.edits = edits
    },
  }
}
