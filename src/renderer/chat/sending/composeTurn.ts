/*
 * Assembles one chat message into the prompt for the agent and the options for the workspace. The
 * prompt is composed first, because the attachment payload is built around it. The options carry
 * what the bubble shows, the session's expert context and a callback that delivers skills later,
 * when a session exists.
 */
import type { TaskType } from '../../../shared/taskType'
import { buildAttachmentUrlPrefix } from '../../composer/attachments/attachmentAddresses'
import { buildAttachmentSendPayload } from '../../composer/attachments/sendPayload'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { InspirationItem } from '../../conversation/chatTurn'
import { buildInspirationPrompt } from '../../conversation/prompts/inspirations'
import { buildRizezEviFindGuide } from '../../conversation/prompts/skillInstallGuide'
import { buildActiveSkillLockPrefix } from '../../conversation/prompts/skillLock'
import { SKILL_SECURITY_SCANNER_SLUG } from '../../conversation/prompts/skillTargets'
import type { ChatSendOptions } from '../../conversation/workspace/types'
import { useSettingsStore } from '../../preferences/useSettingsStore'
import { buildExpertSessionContext, buildRoleParts } from '../prompt/expertParts'
import { composeFinalPrompt } from '../prompt/finalPrompt'
import { titleOf } from './taskMessage'
import type { TaskMessage } from './taskMessage'
import { provisionSkills } from './provisionSkills'

/** The system hint of a message that looks for skills. */
const FIND_SKILLS = 'rizezevi-find'

/**
 * Where a message goes and under which conditions; the task id also serves as session key of the
 * attachment payload.
 */
export interface TurnPlace {
  taskId: string
  taskType: TaskType
  /** By which a local agent takes on the expert. */
  expertSlug?: string
  /** The agent knows the addresses of its attachments. */
  isRepeated?: boolean
}

/**
 * Inspirations are declared apart from the picked fields, so the caller must supply them as full
 * items.
 */
type ComposedMessage = Pick<TaskMessage, 'prompt' | 'title' | 'expert' | 'skill' | 'systemHint'> & {
  inspirations: InspirationItem[]
}

/** What the workspace sends for a message whose attachments are within the agent's reach. */
export function composeTurn(
  message: ComposedMessage,
  attachments: UploadedAttachment[],
  { taskId, taskType, expertSlug, isRepeated = false }: TurnPlace,
): [prompt: string, options: ChatSendOptions] {
  const { prompt: userInput, expert, skill, systemHint } = message
  // Copies just these two fields, so whatever else an inspiration carries reaches neither the
  // prompt nor the options.
  const inspirations = message.inspirations.map(({ title, inspire_list }) => ({
    title,
    inspire_list,
  }))
  const findsSkills = systemHint === FIND_SKILLS
  // The order of these keys doesn't matter, as composeFinalPrompt sorts the parts and drops empty
  // ones. For a repeated message only the address prefix is left out; its attachments still go
  // into the payload below.
  const prompt = composeFinalPrompt({
    skillLock: buildActiveSkillLockPrefix(skill?.slug ?? '', taskType),
    systemHintBlock: findsSkills ? buildRizezEviFindGuide(taskType) : '',
    attachmentUrlPrefix: isRepeated ? '' : buildAttachmentUrlPrefix(attachments, taskType),
    ...buildRoleParts(expert, taskType),
    prompt: userInput.trim(),
    inspirationBlock: buildInspirationPrompt(inspirations),
  })
  // Takes the whole composed prompt, not the user's words alone. An unset model is passed on as
  // "auto".
  const { contentBlocks, bubbleImages, bubbleFiles } = buildAttachmentSendPayload(
    attachments,
    prompt,
    { mode: taskType, sessionKey: taskId, model: useSettingsStore().model || 'auto' },
  )
  // A message that looks for skills also needs the scanner. It travels as an extra, so a cloud
  // agent lacking it leads to a console warning and not to a toast.
  const extraSlugs = findsSkills ? [SKILL_SECURITY_SCANNER_SLUG] : []
  // The user's own words stay untrimmed in userInput, apart from the composed prompt, so that the
  // added instructions don't mix with them.
  const options: ChatSendOptions = {
    contentBlocks,
    displayText: titleOf(message),
    userInput,
    images: bubbleImages,
    files: bubbleFiles,
    inspirations,
    ...buildExpertSessionContext(expert, taskType),
    expertName: expert?.name,
    agentId: expert?.id,
    expertSlug,
    skill: skill ?? undefined,
    // Runs only when called with a session, since delivery needs its ids. For a local task
    // provisionSkills handles the chosen skill alone; expert plug-ins and extra slugs matter to
    // cloud sessions with a sandbox.
    syncSkills: (session) => provisionSkills(session, { taskType, skill, expert, extraSlugs }),
  }
  return [prompt, options]
}
