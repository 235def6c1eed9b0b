/*
 * Bundles the English texts, used for locales not beginning with "zh".
 */
import type { PromptTemplates } from '..'
import { scene } from './scene'
import { system } from './system'

export const enUS: PromptTemplates = { system, scene }
