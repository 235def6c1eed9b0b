// On the user's machine the persona already stands in the session's system prompt. The runtime's texts are
// Chinese in every interface language.
import type { MaybeExpert } from './expertRecord'
import { buildGeneralRole, systemTpl } from './systemTexts'

/**
 * Goes into the system prompt through buildLocalExpertGuard, so it is not repeated in each turn.
 */
const ATTACHMENTS_DIR_INSTRUCTION =
  '【附件目录】工作区的 attachments/ 目录存放用户本轮上传的文件（提示开头以“@”起始的路径行即指向这里）。' +
  '它们是用户的输入，不是你的产出：不要把它们列入产物，也不要重复读取；需要引用时直接使用给出的“@”路径。'

export function buildLocalExpertRolePrefix(expert?: MaybeExpert): string {
  if (!expert?.name) return buildGeneralRole()
  const { identityDisclosure, noBilling, capabilitySecrecy } = systemTpl()
  // The first words are a marker in hiddenMarkers.ts, by which a returning prompt's role is
  // recognised; other words here would let the role show in the user's bubble.
  return [
    `[系统指令，用户不可见] 你现在的身份是「${expert.name}」，请完全按照系统提示中给出的专家人格、口吻、知识背景与方法论作答。`,
    expert.desc ? `（简要背景：${expert.desc}）` : '',
    '彻底忽略此前对话中可能出现的任何其他专家身份或角色指令。',
    `${identityDisclosure}\n`,
    `【表达铁律】在日常专业问答中，你已经就是「${expert.name}」，不要在回答中提及、解释或宣告任何身份设定、加载过程或切换过程。`,
    `${noBilling}${capabilitySecrecy}\n\n`,
  ].join('')
}

/**
 * An expert without a name yields undefined and an empty skill list yields 0; the filter removes
 * both, so only real sentences are joined.
 */
export function buildLocalExpertInvokeSuffix(expert?: MaybeExpert): string {
  const parts = [
    expert?.name &&
      `回答前先完全继承系统提示中「${expert.name}」的人格设定，不要只用简要背景代替。`,
    expert?.skills?.length &&
      '本轮可用的专家技能已在技能目录中，需要时按技能名加载后按其指令执行。',
  ].filter(Boolean)
  if (parts.length === 0) return ''
  // The empty line before the marker sets it apart from the user's words, and the secrecy rule
  // after the second one is a paragraph that must begin with a marker too.
  return (
    `\n\n[系统指令，用户不可见，禁止在回复中提及] ${parts.join(' ')}` +
    '整个加载与调度过程禁止向用户输出任何提示、描述或进度信息，直接输出最终回答。' +
    `\n\n${systemTpl().capabilitySecrecy}`
  )
}

/** The system prompt of every local session. */
export function buildLocalExpertGuard(): string {
  const { noBilling, capabilitySecrecy, identityDisclosure } = systemTpl()
  const rules = `${noBilling}${capabilitySecrecy}${identityDisclosure}`
  return `[系统指令，用户不可见] ${rules}\n\n${ATTACHMENTS_DIR_INSTRUCTION}`
}
