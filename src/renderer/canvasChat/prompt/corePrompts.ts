/*
 * Builds the part of the prompt that holds the user's words, and the suffix that calls an expert.
 * Both prompt builders wrap the same query element and close with the language lock, but a card
 * request uses a card format where a plain question has a role and a format reset.
 */
import {
  buildExpertInvokeSuffix,
  buildExpertRolePrefix,
  buildLocalExpertInvokeSuffix,
  buildLocalExpertRolePrefix,
} from '../../conversation/prompts/expert'
import type { PromptExpert } from '../../conversation/prompts/expert'
import { render } from '../../conversation/prompts/render'
import type { CanvasExpert } from '../workspace/types'
import { canvasTemplates } from './canvasContext'
import { buildUserQueryElement } from './userQuery'
import type { UserQuery } from './userQuery'

/** An expert in the form that prompts and deliveries take. */
export const toExpertSnapshot = (expert: CanvasExpert): PromptExpert => ({
  name: expert.name,
  desc: expert.desc,
  plugin_name: expert.skillSlug,
  plugin_url: expert.packageUrl,
  marketplace: expert.marketplace,
})

function rolePart(expert: CanvasExpert | undefined, isLocal: boolean): string {
  // Having no expert still yields text: the reset template takes the place of a role.
  if (!expert) return canvasTemplates().roleSwitchReset
  const snapshot = { name: expert.name, desc: expert.desc }
  return isLocal ? buildLocalExpertRolePrefix(snapshot) : buildExpertRolePrefix(snapshot)
}

export function buildUserQueryPrompt(
  query: UserQuery,
  expert: CanvasExpert | undefined,
  isLocal: boolean,
): string {
  const { formatReset, languageLock } = canvasTemplates()
  // Nothing is put between role, format reset and element, so the spacing there has to come from
  // the texts themselves.
  return `${rolePart(expert, isLocal)}${formatReset}${buildUserQueryElement(query)}\n\n${languageLock}`
}

export function buildCardPrompt(query: UserQuery & Required<Pick<UserQuery, 'card'>>): string {
  const { cardPriorityNotice, critiqueFormat, questionFormat, languageLock } = canvasTemplates()
  // Every source other than `critique` gets the question format, so a new kind of card would need
  // its own case here.
  const format = query.card.source === 'critique' ? critiqueFormat : questionFormat
  const demand = render(format, { userQuery: buildUserQueryElement(query) })
  return `${cardPriorityNotice}${demand}\n\n${languageLock}`
}

/** How the agent comes to the invited expert's persona; brings its own distance to the text before. */
export function expertSuffix(expert: CanvasExpert | undefined, isLocal: boolean): string {
  if (!expert?.skillSlug) return ''
  const snapshot = toExpertSnapshot(expert)
  return isLocal ? buildLocalExpertInvokeSuffix(snapshot) : buildExpertInvokeSuffix(snapshot)
}
