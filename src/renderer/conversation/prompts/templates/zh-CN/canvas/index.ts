/*
 * Merges the Chinese canvas texts into one object.
 */
import type { CanvasTemplates } from '../../canvasTemplates'
import * as cards from './cards'
import { context } from './context'
import * as role from './role'
import { stage } from './stages'

/**
 * Exported names become fields; cards override same-named role entries.
 */
export const canvas: CanvasTemplates = { ...role, ...cards, stage, context }
