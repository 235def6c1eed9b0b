import { computed, watch } from 'vue'
import type { Ref } from 'vue'
import { t } from '../../i18n'
import type { LearningInputAttachment, LearningInputSendPayload } from '../workspace/types'
import { toSentAttachment } from './attachments/toSentAttachment'
import type { SkillChoice } from './menus/groupSkills'

interface Content {
  text: Readonly<Ref<string>>
  attachments: Readonly<Ref<LearningInputAttachment[]>>
  skill: Readonly<Ref<SkillChoice | undefined>>
  mode: Readonly<Ref<string>>
  model: Readonly<Ref<string>>
  /** Why the composer is disabled; empty when it isn't. */
  disabledTip: Readonly<Ref<string>>
}

/** A second press of an impatient user. */
const SEND_LOCK_MS = 200

/** Says whether the message can go, and hands it over as it stands when it is sent. */
export function useSending(content: Content, deliver: (payload: LearningInputSendPayload) => void) {
  const { text, attachments, skill, mode, model, disabledTip } = content
  let lastSend = -SEND_LOCK_MS
  // What has been written since is another message.
  watch(text, () => (lastSend = -SEND_LOCK_MS), { flush: 'sync' })

  /** Why nothing can be sent; empty when something can. */
  const sendHint = computed(() => {
    if (disabledTip.value) return disabledTip.value
    if (attachments.value.some(({ uploadStatus }) => uploadStatus === 'uploading'))
      return t('chat.shell.input.attachmentUploading')
    const hasContent = text.value.trim() || attachments.value.length > 0 || skill.value
    return hasContent ? '' : t('chat.shell.input.needContent')
  })

  function handleSend(): void {
    if (sendHint.value || performance.now() - lastSend < SEND_LOCK_MS) return
    lastSend = performance.now()
    const message = text.value.trim()
    deliver({
      message,
      finalPrompt: message,
      homeMode: mode.value || null,
      selectedSkill: skill.value?.slug ?? null,
      selectedSkillName: skill.value?.name ?? null,
      model: model.value || null,
      attachments: attachments.value.map(toSentAttachment),
      filePaths: attachments.value.flatMap(({ filePath }) => filePath || []),
    })
  }

  return { sendHint, handleSend }
}
