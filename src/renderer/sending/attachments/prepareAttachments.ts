/*
 * Turns composer attachments into addresses that the agent of a task can open. A task that isn't
 * local first refuses attachments that have nothing but a host path. Each remaining one is then
 * copied from disk, saved from its data, passed on by its web address or uploaded, and one without
 * a usable source is left out. They are handled one after another, so the results keep their order
 * and the first failure ends the run.
 */
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { useUserStore } from '../../account/useUserStore'
import { uploadToStorage } from '../../backend/uploadToStorage'
import { isHostPathOnlyAttachment } from '../../composer/attachments/attachmentPlace'
import { saveLocalPromptAttachment } from '../../composer/attachments/saveLocalPromptAttachment'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { ComposerAttachment } from '../../handOver/types'
import { t } from '../../i18n'
import { ensureAttachmentName, toUpload } from './uploadFormat'

const isRemote = (path: string) => /^https?:\/\//i.test(path)

const describe = ({ name, size, type }: ComposerAttachment) => ({ name, size, type })

async function copyIntoTask(
  attachment: ComposerAttachment,
  sourcePath: string,
  sessionKey: string,
): Promise<UploadedAttachment> {
  const name = ensureAttachmentName(attachment)
  const request = { sourcePath, name, sessionKey }
  const reply = await window.api.copyPromptAttachmentIntoSession(request)
  const { success, path: uri, relativePath, error } = reply
  // A reply without a path counts as a failure even if it claims success, since the agent would
  // have nothing to open. The host's own error text goes before the general one.
  if (!success || !uri)
    throw new Error(error || t('chat.toast.attachmentCopyFailed', { name: attachment.name }))
  return { ...describe(attachment), uri, relativePath, mimeType: attachment.mediaType }
}

async function saveIntoTask(
  attachment: ComposerAttachment,
  dataUrl: string,
  sessionKey: string,
): Promise<UploadedAttachment> {
  const name = ensureAttachmentName(attachment)
  const { savePromptAttachment } = window.api
  const saved = await saveLocalPromptAttachment(name, dataUrl, savePromptAttachment, sessionKey)
  return { ...describe(attachment), ...saved, mimeType: attachment.mediaType }
}

async function upload(
  attachment: ComposerAttachment,
  dataUrl: string,
): Promise<UploadedAttachment> {
  const { name, base64, mediaType } = await toUpload(attachment, dataUrl)
  const { token: authToken } = useUserStore()
  // Names the attachment as the user knows it, which may differ from the name it is uploaded
  // under.
  const failure = t('chat.page.attachmentFailed', { name: attachment.name })
  const uri = await uploadToStorage({ name, base64, authToken }, failure)
  // Only an image states its type, and it is the one that toUpload returned, not the attachment's
  // own.
  const mimeType = attachment.type === 'image' ? mediaType : undefined
  return { ...describe(attachment), uri, uploadName: name, mimeType }
}

/** Undefined for one that holds nothing an agent could read. */
async function prepare(
  attachment: ComposerAttachment,
  taskType: TaskType,
  taskId: string,
): Promise<UploadedAttachment | undefined> {
  const { filePath, dataUrl, mediaType } = attachment
  // Comes before the check for data, so an attachment with both a disk path and a dataUrl is
  // copied.
  if (taskType === TASK_TYPE_LOCAL && filePath && !isRemote(filePath))
    return copyIntoTask(attachment, filePath, taskId)
  // Requires that there is no path: a PDF with a web address and data goes on to the upload below,
  // even in a local task.
  if (taskType === TASK_TYPE_LOCAL && !filePath && dataUrl)
    return saveIntoTask(attachment, dataUrl, taskId)
  // Holds for both kinds of task. Other files on the web aren't passed on by address, and without
  // data they are dropped.
  if (attachment.type === 'image' && filePath && isRemote(filePath))
    return { ...describe(attachment), uri: filePath, mimeType: mediaType || undefined }
  return dataUrl ? upload(attachment, dataUrl) : undefined
}

/** Puts attachments where the agent of a task can read them. Rejects with a text for the user. */
export async function prepareAttachments(
  attachments: ComposerAttachment[],
  taskType: TaskType,
  taskId: string,
): Promise<UploadedAttachment[]> {
  // Looks through the whole list before the first upload, so a file at its end can't be refused
  // after earlier ones were sent.
  const unreachable = taskType !== TASK_TYPE_LOCAL && attachments.find(isHostPathOnlyAttachment)
  if (unreachable) throw new Error(t('chat.input.attachmentLocalOnly', { name: unreachable.name }))
  const prepared: UploadedAttachment[] = []
  for (const attachment of attachments) {
    // Waiting for each one keeps later attachments from being sent after a failure; those already
    // copied or uploaded stay where they are.
    const one = await prepare(attachment, taskType, taskId)
    if (one) prepared.push(one)
  }
  return prepared
}
