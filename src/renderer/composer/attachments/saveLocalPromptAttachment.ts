interface PromptAttachmentResult {
  success: boolean
  path?: string
  relativePath?: string
  error?: string
}

type Save = (request: {
  name: string
  base64: string
  sessionKey?: string
}) => Promise<PromptAttachmentResult>

const BASE64_DATA_URL = /^data:[^;,]+;base64,([A-Za-z0-9+/=\r\n]+)$/

/** An absolute path of this machine, of whichever system, as an address. */
function toFileUri(path: string): string {
  const [root, ...segments] = path
    .replaceAll('\\', '/')
    .replace(/^(?=[A-Za-z]:\/)/, '/')
    .split('/')
  if (root !== '') throw new Error('附件保存位置不是绝对路径')
  const encoded = segments.map((segment, index) =>
    index === 0 && /^[A-Za-z]:$/.test(segment) ? segment : encodeURIComponent(segment),
  )
  return `file:///${encoded.join('/')}`
}

/** Puts an attachment's bytes where a task on this machine reads them; fails with a text for the user. */
export async function saveLocalPromptAttachment(
  name: string,
  dataUrl: string,
  save: Save,
  sessionKey?: string,
): Promise<{ uri: string; relativePath?: string }> {
  const base64 = BASE64_DATA_URL.exec(dataUrl)?.[1]
  if (!base64) throw new Error(`附件「${name}」内容无效`)
  const { success, path, relativePath, error } = await save({
    name,
    base64,
    ...(sessionKey ? { sessionKey } : {}),
  })
  if (!success || !path) throw new Error(error || `附件「${name}」保存失败`)
  return { uri: toFileUri(path), ...(relativePath ? { relativePath } : {}) }
}
