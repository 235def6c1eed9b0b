/*
 * Works out which files a tool call touched, and how, from its diffs, locations, output path,
 * input path and media lists. artifactsOfCall joins these in that order, keeps duplicates and
 * drops records without a path, so the helpers may pass an empty path to createArtifact. Diffs,
 * locations and the input path ask operationOf first and have their own fallback; the output path
 * and the media lists set the operation by other rules.
 */
import type { ArtifactOperation, ToolCallBlockRecord, TurnArtifact } from '../chatTurn'
import { createArtifact } from './artifactRecord'
import { asRecord, firstText, outputOf } from './toolCallFields'

/**
 * The word boundary closes only the English verbs: it knows just ASCII word characters, so between
 * 生成 and a blank it would not match.
 */
const WRITE_TITLE_RE = /^\s*(?:(?:write|create|new|touch)\b|生成|写入|创建|新建)/i
const READ_TITLE_RE = /^\s*(?:读取|查看|浏览|(?:read|view|cat|head|tail|grep|search|glob|list)\b)/i

const PATH_FIELDS = ['path', 'file_path', 'filePath', 'target_path']
const MEDIA_FIELDS = ['localPath', 'path', 'filePath', 'file_path', 'uri']

const isReadOnly = ({ kind, title }: ToolCallBlockRecord) =>
  kind === 'read' || kind === 'search' || READ_TITLE_RE.test(title)

/** What a call did to a file that it names, when nothing else tells. */
function operationOf({ kind, title }: ToolCallBlockRecord): ArtifactOperation | undefined {
  if (kind === 'delete') return 'delete'
  // Tested before the kind, so an edit titled "Write a.md" counts as create and not as modify.
  if (WRITE_TITLE_RE.test(title)) return 'create'
  return kind === 'edit' ? 'modify' : undefined
}

const fromDiffs = (call: ToolCallBlockRecord) =>
  call.contents.flatMap((item) => {
    if (item.type !== 'diff') return []
    const named = operationOf(call)
    // What a file held before is left out only where there was none.
    const isNew = named === 'modify' && typeof item.oldText !== 'string'
    // An edit without oldText becomes create, and one with an empty oldText stays modify. Where
    // operationOf tells nothing, an empty oldText gives create.
    const operation = isNew ? 'create' : (named ?? (item.oldText ? 'modify' : 'create'))
    return createArtifact(item.path || call.locations[0]?.path || '', { operation })
  })

const fromLocations = (call: ToolCallBlockRecord) => {
  const operation = operationOf(call) ?? (isReadOnly(call) ? 'view' : 'create')
  return call.locations.map(({ path }) => createArtifact(path, { operation }))
}

function fromOutputPath(call: ToolCallBlockRecord) {
  const output = outputOf(call)
  const written = output?.isNewFile === true ? 'create' : 'modify'
  const operation = isReadOnly(call) ? 'view' : written
  return createArtifact(firstText(output, ['path']) ?? '', { operation })
}

function fromInputPath(call: ToolCallBlockRecord) {
  // A read-only call gives no path here, since the fallback below would report the file that it
  // read as created.
  const path = isReadOnly(call) ? undefined : firstText(asRecord(call.rawInput), PATH_FIELDS)
  return createArtifact(path ?? '', { operation: operationOf(call) ?? 'create' })
}

const pickMediaPath = (item: unknown) =>
  typeof item === 'string' ? item : firstText(asRecord(item), MEDIA_FIELDS)

/** Pictures and the like that a call was given, or made. */
function fromMediaLists(call: ToolCallBlockRecord) {
  const lists = [asRecord(call.rawInput)?.files, outputOf(call)?.images]
  const paths = lists.flatMap((list) => (Array.isArray(list) ? list.map(pickMediaPath) : []))
  return paths
    .filter((path) => path && !/^https?:\/\//i.test(path))
    .map((path) => createArtifact(path!, { operation: 'create' }))
}

/** Every file that a call names, the surest source first; a file may come several times. */
export const artifactsOfCall = (call: ToolCallBlockRecord): TurnArtifact[] =>
  [
    fromDiffs(call),
    fromLocations(call),
    fromOutputPath(call),
    fromInputPath(call),
    fromMediaLists(call),
  ]
    .flat()
    .filter(({ path }) => path)
