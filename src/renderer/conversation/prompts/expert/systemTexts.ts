/*
 * Gives the system texts in the interface's language and fills the general role from them.
 */
import { i18n } from '../../../i18n'
import { render } from '../render'
import { getPromptTemplates } from '../templates'

/**
 * Read at each call, so a change of language reaches the next prompt.
 */
export const systemTpl = () => getPromptTemplates(i18n.global.locale.value).system

/** Who answers when no expert was chosen. */
export function buildGeneralRole(): string {
  const { agentRolePrefix, noBilling, capabilitySecrecy } = systemTpl()
  return render(agentRolePrefix, { noBilling, capabilitySecrecy })
}
