import { fileNameOf } from '../../../shared/artifactPaths'
import { MAX_ATTACHMENT_SIZE } from '../../composer/attachments/normalizeAttachment'
import { getFileExt, refusalOfFormat } from '../../composer/attachments/uploadFileTypes'
import { t } from '../../i18n'
import { showToast } from '../../ui/feedback'
import { reportFileEvent } from '../files/downloadSandboxFile'
import { readSandboxFile } from '../files/readSandboxFile'
import { isVideoExt } from '../previews/fileKinds'
import { dataUrlToBytes } from '../previews/legacy/dataUrls'
import type { PanelState } from '../types'

/** Takes a file into the message being written; false when it can't, which the composer explains. */
export type AttachFile = (file: File) => Promise<boolean>

const composers = new WeakMap<Element, AttachFile>()

/** Names the composer that stands in a page beside the panel. */
export const connectComposer = (pageEl: Element, attachFile: AttachFile): void =>
  void composers.set(pageEl, attachFile)

/** Why a file can't go into a message, as far as its name and size tell. */
function refusalOf(name: string, size = 0): string | undefined {
  const refusal = refusalOfFormat(name)
  if (refusal) return refusal
  const ext = getFileExt(name)
  if (ext === 'pdf' || isVideoExt(ext)) return '该文件类型暂不支持添加到对话'
  if (size <= MAX_ATTACHMENT_SIZE) return undefined
  return t('chat.attachment.tooLarge', { name, limit: `${MAX_ATTACHMENT_SIZE / 1024 / 1024}MB` })
}

/** Puts a file of the workspace into the message that the user is writing. */
export async function handleCtxAddToChat(state: PanelState, path: string): Promise<void> {
  const { taskId, pageEl, listing } = state
  const name = fileNameOf(path) || path
  reportFileEvent('artifact_add_to_chat', path, taskId)
  const attachFile = composers.get(pageEl)
  if (!attachFile) return showToast('未找到对话输入框', 'warning')
  const refusal = refusalOf(name, listing?.match(path)?.size)
  if (refusal) return showToast(refusal, 'warning')
  const result = await readSandboxFile(path, taskId)
  if (result.error) return showToast('读取文件失败', 'error')
  const content = result.content ?? dataUrlToBytes(result.dataUrl)
  if (content === undefined) return showToast('文件解析失败', 'error')
  const file = new File([content], name, { type: result.mime ?? 'text/plain' })
  if (await attachFile(file)) showToast(`已添加「${name}」到对话`, 'success')
}
