/**
 * Sorts a tool call into one of a fixed list of types, which give it a name, a label key and an
 * icon. displayTypeOf walks the list from the top and takes the first type whose kind equals the
 * call's or whose word occurs in the title. A call that matches none gets the generic type.
 */
export interface DisplayType {
  name: string
  kind?: string
  /** One of them in the title is enough. */
  words: string[]
  labelKey: string
  icon: string
}

/** Tried in this order: a word of an earlier one counts more than the kind of a later one. */
const DISPLAY_TYPES: DisplayType[] = [
  {
    name: 'web-search',
    kind: 'search',
    words: ['搜索', 'search'],
    labelKey: 'chat.tool.webSearch',
    icon: 'travel_explore',
  },
  {
    name: 'web-fetch',
    kind: 'fetch',
    words: ['获取', 'fetch'],
    labelKey: 'chat.tool.webFetch',
    icon: 'language',
  },
  {
    name: 'read-file',
    kind: 'read',
    words: ['读取', 'read'],
    labelKey: 'chat.tool.readFile',
    icon: 'draft',
  },
  {
    name: 'write-file',
    kind: 'edit',
    words: ['写入', 'write', '编辑'],
    labelKey: 'chat.tool.writeFile',
    icon: 'edit',
  },
  {
    name: 'execute-command',
    kind: 'execute',
    words: ['执行', 'command', 'run'],
    labelKey: 'chat.tool.executeCommand',
    icon: 'terminal',
  },
  {
    name: 'delete-file',
    kind: 'delete',
    words: ['删除', 'delete'],
    labelKey: 'chat.tool.deleteFile',
    icon: 'delete',
  },
]

/**
 * Stands outside the list because its missing kind would equal that of a call without one.
 */
const GENERIC: DisplayType = {
  name: 'generic',
  words: [],
  labelKey: 'chat.tool.default',
  icon: 'settings',
}

/**
 * The title is lowercased first, so the words in the list must be lowercase too; 'run' also
 * matches 'Running'.
 */
export function displayTypeOf({ title, kind }: { title: string; kind?: string }): DisplayType {
  const text = title.toLowerCase()
  return (
    DISPLAY_TYPES.find((type) => type.kind === kind || type.words.some((w) => text.includes(w))) ??
    GENERIC
  )
}
