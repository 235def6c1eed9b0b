/*
 * Turns the host's answer to a file pick into attachments. readPickedFiles joins its parallel
 * lists into records, and the intake then rebuilds a file from each record's content and uploads
 * it, or keeps the path when there is no usable content.
 */
import { dataUrlToFile } from '../../../backend/dataUrls'
import { refusalOfFormat } from '../../../composer/attachments/uploadFileTypes'
import { showToast } from '../../../ui/feedback'
import type { FileIntake } from './createFileIntake'
import { isImageName } from './imageNames'
import type { AttachmentList } from './useAttachmentList'

export interface PickedFile {
  filePath: string
  name: string
  size: number
  /** Empty when the host sent the path alone. */
  dataUrl: string
}

/**
 * The answer comes from another page, so values of a wrong type become empty ones instead of
 * raising errors.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** What the page around this one answers: lists that belong together by place. */
export function readPickedFiles(answer: Record<string, unknown>): PickedFile[] {
  const [names, sizes, contents] = [answer.fileNames, answer.fileSizes, answer.fileDataUrls].map(
    listOf,
  ) as [unknown[], unknown[], unknown[]]
  // The paths decide how many files there are. Without a name '/a/brief.md' becomes 'brief.md',
  // and an empty path gives 'file'.
  return listOf(answer.filePaths).map((path, index) => ({
    filePath: textOf(path),
    name: textOf(names[index]) || textOf(path).split('/').at(-1) || 'file',
    size: Number(sizes[index]) || 0,
    dataUrl: textOf(contents[index]),
  }))
}

function contentOf({ name, dataUrl }: PickedFile): File | undefined {
  if (!dataUrl) return undefined
  // 'data:image/png;base64,...' gives 'image/png'; a data URL that names no type falls back to
  // plain bytes.
  const type = /^data:([^;,]+)/.exec(dataUrl)?.[1] ?? 'application/octet-stream'
  try {
    return dataUrlToFile(dataUrl, name, type)
  } catch (error) {
    console.warn('[LearningInput] 从 base64 重建 File 对象失败:', name, error)
    return undefined
  }
}

/** Without content the path stands for the file. */
export const createPickedFileIntake =
  (list: AttachmentList, { upload }: Pick<FileIntake, 'upload'>) =>
  (picked: PickedFile): void => {
    const { filePath, name, size, dataUrl } = picked
    const refusal = refusalOfFormat(name)
    if (refusal) return showToast(refusal, 'warning')
    const type = isImageName(name) || isImageName(filePath) ? 'image' : 'file'
    if (type === 'image' && !list.hasImageSlot()) return
    const file = contentOf(picked)
    // Without a file nothing will be uploaded, so the entry must start as done or it would never
    // settle.
    const uploadStatus = file ? 'uploading' : 'done'
    const preview = type === 'image' && dataUrl ? { dataUrl } : {}
    const id = list.add({ type, name, size, filePath, file, uploadStatus, ...preview })
    if (file) void upload(id, file)
  }
