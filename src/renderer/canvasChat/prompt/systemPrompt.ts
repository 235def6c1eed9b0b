/*
 * Joins the general and canvas texts of the page's current locale into one system prompt, reading
 * the locale anew at each call.
 */
import { render } from '../../conversation/prompts/render'
import { resolveResponseLanguage } from '../../conversation/prompts/responseLanguage'
import { getPromptTemplates } from '../../conversation/prompts/templates'
import { i18n } from '../../i18n'

/** Who the agent beside a canvas is; told with each new session. */
export function buildCanvasFullSystemPrompt(): string {
  const locale = i18n.global.locale.value
  const { system, canvas } = getPromptTemplates(locale)
  const language = resolveResponseLanguage(locale)
  const role = render(canvas.systemRole, {
    capabilitySecrecy: system.capabilitySecrecy,
    conciseReply: canvas.conciseReply,
  })
  // The language rule stands twice, before the role and as the last line.
  return `${system.defaultRole}\n${system.noBilling}\n${language}\n\n${role}\n${language}`
}
