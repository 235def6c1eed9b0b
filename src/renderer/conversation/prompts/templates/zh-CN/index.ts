/*
 * Bundles the Chinese texts, chosen for locales beginning with "zh".
 */
import type { PromptTemplates } from '..'
import { canvas } from './canvas'
import { organize } from './organize'
import { scene } from './scene'
import { system } from './system'

export const zhCN: PromptTemplates = { system, scene, canvas, organize }
