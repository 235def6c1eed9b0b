import { ref } from 'vue'
import type { ClipboardFileEntry } from '../../../shared/hostServices'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { ComposerAttachment } from '../../handOver/types'
import { dataUrlToFile } from '../../backend/dataUrls'
import { normalizeAttachment } from './normalizeAttachment'

export const MAX_IMAGE_COUNT = 10
/** The composer is laid out anew each time that it gets something, so hundreds of files come in groups. */
const GROUP_MS = 200

const IMAGE_NAME = /\.(png|jpe?g|bmp|svg|webp|gif|heic|heif|avif)$/i
const isImageLike = (name: string, type: string) =>
  type.startsWith('image/') || IMAGE_NAME.test(name)

/** A folder that was dropped looks like a file until somebody reads it. */
const isReadable = (file: File) =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(() => true)
    .catch(() => false)

const newId = () => `att-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`

interface Options {
  /** What the composer holds now. */
  attached(): ComposerAttachment[]
  attach(attachments: ComposerAttachment[]): void
  isLocalTask(): boolean
}

/** Takes files into the composer, as the task's kind allows; what can't be taken is named to the user. */
export function useAttachments({ attached, attach, isLocalTask }: Options) {
  const isReading = ref(false)
  let batches: Promise<unknown> = Promise.resolve()
  /** Counts the conversations that the composer has been in. */
  let conversation = 0
  /** On their way into the composer. */
  let taken: ComposerAttachment[] = []
  let lastShown = -Infinity

  const countImages = () => [...attached(), ...taken].filter(({ type }) => type === 'image').length
  const add = (attachment: Omit<ComposerAttachment, 'id'>) =>
    void taken.push({ id: newId(), ...attachment })

  function showTaken(): void {
    if (taken.length > 0) attach(taken)
    taken = []
    lastShown = performance.now()
  }

  /** The agent on this machine reads documents where they lie. */
  function attachByPath(file: File): boolean {
    const { name, size, type } = file
    const filePath =
      isLocalTask() && !isImageLike(name, type) && window.api.getFilePathForFile(file)
    if (!filePath) return false
    add({ type: 'file', name, size, mediaType: type || 'application/octet-stream', filePath })
    return true
  }

  async function attachContent(file: File, begunIn: number): Promise<boolean> {
    const { displayName, uploadName, isImage, ...content } = await normalizeAttachment(file, {
      localTask: isLocalTask(),
    })
    if (begunIn !== conversation) return false
    const renamed = uploadName === displayName ? {} : { uploadName }
    add({ type: isImage ? 'image' : 'file', name: displayName, ...renamed, ...content })
    return true
  }

  async function addBatch(files: File[], begunIn: number): Promise<boolean> {
    let areAllTaken = true
    for (const file of files) {
      if (performance.now() - lastShown > GROUP_MS) showTaken()
      const canBeRead = await isReadable(file)
      if (begunIn !== conversation) return false
      if (!canBeRead) {
        showToast(t('chat.attachment.noFile', { name: file.name }), 'error')
        areAllTaken = false
        continue
      }
      if (attachByPath(file)) continue
      if (isImageLike(file.name, file.type) && countImages() >= MAX_IMAGE_COUNT) {
        showToast(t('chat.input.maxImages', { max: MAX_IMAGE_COUNT }), 'warning')
        return false
      }
      const isTaken = await attachContent(file, begunIn).catch((error: Error) => {
        showToast(error.message, 'error')
        return false
      })
      areAllTaken &&= isTaken
    }
    return areAllTaken
  }

  /**
   * One after the other, so that no two batches count the same images. Answers whether all files were
   * taken; the user is told why one was not.
   */
  function addFiles(files: File[]): Promise<boolean> {
    isReading.value = true
    const begunIn = conversation
    const batch = batches.then(() => addBatch(files, begunIn)).finally(showTaken)
    batches = batch
    return batch.finally(() => (isReading.value = batches !== batch))
  }

  /** Answers why an entry can't be taken; `files` get those that have to be uploaded. */
  function takeEntry(entry: ClipboardFileEntry, files: File[]): string | undefined {
    const { path: filePath, name, size, mediaType, dataUrl } = entry
    const isImage = isImageLike(name, mediaType)
    if (isImage && countImages() >= MAX_IMAGE_COUNT)
      return t('chat.input.attachmentTooManyImages', { name, max: MAX_IMAGE_COUNT })
    if (isLocalTask()) {
      const preview = isImage && dataUrl ? { dataUrl } : {}
      add({ type: isImage ? 'image' : 'file', name, size, mediaType, filePath, ...preview })
      return undefined
    }
    if (!dataUrl) return t('chat.input.attachmentUnreadable', { name })
    files.push(dataUrlToFile(dataUrl, name, mediaType))
    return undefined
  }

  /** Files that were copied in the system's file manager. */
  async function addClipboardFiles(entries: ClipboardFileEntry[]): Promise<void> {
    const known = new Set(attached().map(({ filePath }) => filePath))
    const files: File[] = []
    const items = entries
      .filter(({ path }) => !known.has(path))
      .flatMap((entry) => takeEntry(entry, files) ?? [])
      .join(', ')
    showTaken()
    await addFiles(files)
    if (items) showToast(t('chat.input.attachmentsSkipped', { items }), 'warning')
  }

  return {
    /** A message that goes now would leave something behind. */
    isReading,
    addFiles,
    addClipboardFiles,
    /** What is still being read belongs to the conversation that the user has left. */
    leaveConversation(): void {
      conversation++
      taken = []
    },
  }
}
