/** Simple file work that can be understood without a model. */
export type FileRequest =
  | { kind: 'list' }
  | { kind: 'read'; path: string }
  | { kind: 'write'; path: string; content: string }

/** Chinese runs on without blanks: a name of Latin letters ends where the other script begins. */
const FILE_NAME = String.raw`([\w./-]+\.\w{1,8}|[\w\u4e00-\u9fff./-]+\.\w{1,8})`
const SKIPPED = String.raw`(?:[^\n]*?[\s「“"'\`])?(?:一个|一份|文件|名为|叫做?)*`

const verb = (english: string, chinese: string) => String.raw`(?:\b(?:${english})\b|${chinese})`
const CONTENT = String.raw`(?:[^\n]*?(?:\b(?:with|saying|containing)\b|内容(?:为|是)?|写着)[：:\s]*([\s\S]+))?`

const WRITE = new RegExp(
  verb('create|write|make|add', '创建|新建|写入?|生成') + SKIPPED + FILE_NAME + CONTENT,
  'i',
)
const READ = new RegExp(verb('read|show|open', '读取?|打开|查看|显示') + SKIPPED + FILE_NAME, 'i')
const LIST = /\b(?:list|which)\b.*\bfiles?\b|^ls$|列出|有哪些文件|文件列表/i

export function understand(text: string): FileRequest | undefined {
  const [, newPath, content] = WRITE.exec(text) ?? []
  if (newPath) return { kind: 'write', path: newPath, content: content?.trim() ?? '' }
  const [, path] = READ.exec(text) ?? []
  if (path) return { kind: 'read', path }
  return LIST.test(text) ? { kind: 'list' } : undefined
}
