import { onBeforeUnmount, onMounted } from 'vue'
import { GuestAction, HostAction, SOURCE_HOST } from '../../../shared/courseBridge'
import { isRecord } from '../../../shared/isRecord'
import { dataUrlToFile } from '../../backend/dataUrls'
import { precheckAttachment } from '../../composer/attachments/normalizeAttachment'
import { showToast } from '../../ui/feedback'
import { onBridgeMessage, postToParent } from '../courseBridge/courseBridge'
import { getLlmChannel } from '../courseBridge/llmChannel'
import type { ExternalAttachment, LearningInputSendPayload } from '../workspace/types'

interface Intake {
  handleFiles(files: File[]): void
  addExternalAttachment(attachment: ExternalAttachment): boolean
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** Within a course page, the composer tells the application around it what is chosen and sent. */
export function useCourseHost(isEmbedded: boolean, { handleFiles, addExternalAttachment }: Intake) {
  /** Of the pick that was asked for; any other answer is not ours. */
  let pickId = ''

  function addPicked(filePath: string, name: string, dataUrl: string): void {
    const type = /^data:([^;,]+)/.exec(dataUrl)?.[1] ?? 'application/octet-stream'
    if (dataUrl) return handleFiles([dataUrlToFile(dataUrl, name, type)])
    const refusal = precheckAttachment(new File([], name), { localTask: false })
    if (refusal) showToast(refusal, 'warning')
    else addExternalAttachment({ filePath, name })
  }

  function onPicked(action: string, payload: unknown): void {
    if (action !== HostAction.FILE_PICK_RESULT || !isRecord(payload)) return
    if (!pickId || payload.pickId !== pickId) return
    pickId = ''
    const [names, contents] = [listOf(payload.fileNames), listOf(payload.fileDataUrls)]
    listOf(payload.filePaths).forEach((path, index) => {
      const name = textOf(names[index]) || textOf(path).split('/').at(-1) || 'file'
      addPicked(textOf(path), name, textOf(contents[index]))
    })
  }

  let stop = () => {}
  onMounted(() => {
    if (isEmbedded) stop = onBridgeMessage(SOURCE_HOST, onPicked)
  })
  onBeforeUnmount(() => stop())

  return {
    tellChoice(type: 'selectMode' | 'selectSkill' | 'selectModel', value: string): void {
      if (isEmbedded) postToParent(GuestAction.TOOLBAR_ACTION, { type, value })
    },
    tellSend(payload: LearningInputSendPayload): void {
      // A host has no use for this page's own file records.
      const attachments = payload.attachments.map((one) => ({ ...one, _rawFile: undefined }))
      if (isEmbedded)
        postToParent(GuestAction.CHAT_SEND, { ...payload, attachments, autoSubmit: true })
    },
    /** False when the page opens its own file chooser. */
    askForFiles(): boolean {
      if (!isEmbedded || getLlmChannel() === 'cloud_agent') return false
      pickId = `pick_${Date.now()}_${Math.random().toString(36).slice(2, 8)}`
      postToParent(GuestAction.REQUEST_FILE_PICK, { pickId, multiple: true })
      return true
    },
  }
}
