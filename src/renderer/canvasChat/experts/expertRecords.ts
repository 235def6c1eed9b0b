/*
 * Turns catalogue entries into the canvas's own expert records, and these into the plug-in
 * bindings of a session. Missing tags become empty strings, so that searching the texts needs no
 * check for undefined.
 */
import type { ExpertBinding } from '../../../shared/hostServices'
import type { Expert } from '../../experts/catalogue/expert'
import type { CanvasChatState, CanvasExpert } from '../workspace/types'

export const toCanvasExpert = (expert: Expert): CanvasExpert => ({
  id: String(expert.id),
  name: expert.name,
  avatar: expert.avatar,
  desc: expert.description,
  field: expert.fieldTags[0]?.name ?? '',
  school: expert.identityTags[0]?.name ?? '',
  intro: expert.description,
  skillSlug: expert.plugin_name,
  packageUrl: expert.plugin_url,
  marketplace: expert.marketplace || expert.plugin_name,
})

/** The plug-ins that a new session is to have: the invited expert's, or those of all. */
export function collectExpertBindings({
  experts,
  confirmedExpert,
}: Pick<CanvasChatState, 'experts' | 'confirmedExpert'>): ExpertBinding[] {
  // An invited expert without a `skillSlug` counts as none: the session then gets the plug-ins of
  // all listed experts that have one.
  const invited = confirmedExpert.value
  return (invited?.skillSlug ? [invited] : experts.value)
    .filter(({ skillSlug }) => skillSlug)
    .map(({ skillSlug }) => ({
      binding_type: 'plugin',
      plugins: [{ plugin_slug: skillSlug }],
    }))
}
