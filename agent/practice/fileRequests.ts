/** Simple file work that can be understood without a model. */
export type FileRequest =
  | { kind: 'list' }
  | { kind: 'read'; path: string }
  | { kind: 'write'; path: string; content: string }

const FILE_NAME = String.raw`([\w\u4e00-\u9fff./-]+\.\w{1,8})`

const WRITE = new RegExp(
  String.raw`(?:create|write|make|创建|新建|写入?|生成)[^\n]*?${FILE_NAME}(?:[^\n]*?(?:with|saying|containing|内容(?:为|是)?|写着)[：:\s]*([\s\S]+))?`,
  'i',
)
const READ = new RegExp(String.raw`(?:read|show|open|读取?|打开|查看|显示)[^\n]*?${FILE_NAME}`, 'i')
const LIST = /\b(?:list|which) .*files?\b|\bls\b|列出|有哪些文件|文件列表/i

export function understand(text: string): FileRequest | undefined {
  const [, newPath, content] = WRITE.exec(text) ?? []
  if (newPath) return { kind: 'write', path: newPath, content: content?.trim() ?? '' }
  const [, path] = READ.exec(text) ?? []
  if (path) return { kind: 'read', path }
  return LIST.test(text) ? { kind: 'list' } : undefined
}
