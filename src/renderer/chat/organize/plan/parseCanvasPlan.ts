import { t } from '../../../i18n'
import type { CanvasPlan } from './canvasPlan'
import { extractCanvasPlanJson } from './extractPlanJson'
import { validateCanvasPlan } from './sanitizePlan'

export type PlanOutcome =
  | { status: 'success'; plan: CanvasPlan }
  /** The agent found nothing to organise. */
  | { status: 'empty' }
  | { status: 'error'; message: string }

const fail = (message: string): PlanOutcome => ({ status: 'error', message })
const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/** Reads a plan file. Whatever is wrong with it is answered in words for the user. */
export function parseCanvasPlan(text: string): PlanOutcome {
  const found = extractCanvasPlanJson(text)
  if (!found || Array.isArray(found)) return fail(t('canvas.chat.organizeInvalidJson'))
  const { raw_output, generationStatus, note, modules } = found as Record<string, unknown>
  // The agent's own script has given up on what it wrote.
  if (isText(raw_output)) return fail(t('canvas.chat.organizeGenerationFailed'))
  if (generationStatus === 'error')
    return fail(isText(note) ? note.trim() : t('canvas.chat.organizeGenerationFailedBare'))
  if (!Array.isArray(modules)) return fail('画布计划结构异常（modules 不是数组）')
  if (modules.length === 0)
    return generationStatus === 'success'
      ? fail('画布计划状态与内容不一致（success 但无模块）')
      : { status: 'empty' }
  const plan = validateCanvasPlan(found)
  if (!plan) return fail('画布计划校验未通过（无有效模块）')
  if (generationStatus === 'empty') return fail('画布计划状态与内容不一致（empty 但含模块）')
  return { status: 'success', plan }
}
