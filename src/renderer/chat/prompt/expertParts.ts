/*
 * Builds what an agent is told about the expert it plays, for a single message and for a new
 * session. The task type decides the wording: a local agent gets its own role, invoke and guard
 * texts, while a cloud agent's texts end with the response language of the current locale. A
 * missing expert is accepted throughout.
 */
import type { ExpertBinding } from '../../../shared/hostServices'
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import {
  buildExpertInvokeSuffix,
  buildExpertRolePrefix,
  buildLocalExpertGuard,
  buildLocalExpertInvokeSuffix,
  buildLocalExpertRolePrefix,
} from '../../conversation/prompts/expert'
import type { MaybeExpert } from '../../conversation/prompts/expert'
import { render } from '../../conversation/prompts/render'
import { resolveResponseLanguage } from '../../conversation/prompts/responseLanguage'
import { getPromptTemplates } from '../../conversation/prompts/templates'
import type { SessionInit } from '../../conversation/workspace/types'
import { i18n } from '../../i18n'

/**
 * The locale is read at each call, so a language switch takes effect with the next prompt.
 */
const inOwnLanguage = (text: string) =>
  `${text}\n${resolveResponseLanguage(i18n.global.locale.value)}`

/** Who answers, and how that expert's abilities are loaded. */
export function buildRoleParts(expert: MaybeExpert, taskType: TaskType) {
  if (taskType === TASK_TYPE_LOCAL)
    return {
      rolePrefix: buildLocalExpertRolePrefix(expert),
      expertInvoke: buildLocalExpertInvokeSuffix(expert),
    }
  // Trailing blanks are cut so that the language line follows the role text directly.
  return {
    rolePrefix: inOwnLanguage(buildExpertRolePrefix(expert).trimEnd()),
    expertInvoke: buildExpertInvokeSuffix(expert),
  }
}

/**
 * A plug-in takes precedence: an expert with both a plug-in and skills is bound to the plug-in
 * alone. No expert, or one with neither, yields an empty list.
 */
function bindingsOf(expert: MaybeExpert): ExpertBinding[] {
  const { plugin_name, skills = [] } = expert ?? {}
  if (plugin_name) return [{ binding_type: 'plugin', plugins: [{ plugin_slug: plugin_name }] }]
  return skills.length > 0 ? [{ binding_type: 'skill', skill_slugs: skills }] : []
}

function systemPromptOf(expert: MaybeExpert): string {
  const { system } = getPromptTemplates(i18n.global.locale.value)
  if (!expert) return inOwnLanguage(`${system.defaultRole}\n${system.noBilling}`)
  // Both fall back to empty strings, so that the template has a value for each placeholder.
  const { name = '', desc = '' } = expert
  return inOwnLanguage(render(system.expertSession, { name, desc }))
}

/** What a new agent session is told of the expert. */
export const buildExpertSessionContext = (
  expert: MaybeExpert,
  taskType: TaskType,
): Required<SessionInit> => ({
  expertList: bindingsOf(expert),
  systemPrompt: taskType === TASK_TYPE_LOCAL ? buildLocalExpertGuard() : systemPromptOf(expert),
})
