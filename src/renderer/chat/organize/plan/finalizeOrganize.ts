/*
 * Carries a finished plan from the agent's file to the canvas and tells how that went. The file is
 * read and parsed, its picture addresses are repaired, uploaded and measured, and only then is
 * anything laid out. Progress is noted after the canvas has its cards, so a failure on the way
 * leaves the plan unmarked. Expected obstacles come back as outcomes, and thrown errors are turned
 * into one at the end.
 */
import { fileNameOf } from '../../../../shared/artifactPaths'
import { parseCanvasPlan } from './parseCanvasPlan'
import { repairPlanImageUrls } from '../pictures/repairPictures'
import { debugLog } from '../../../conversation/diagnostics/debugLog'
import { t } from '../../../i18n'
import { noteOrganizedPart } from '../canvasMapping'
import { rememberRun } from '../openRuns'
import { collectConversationImageUrls } from '../pictures/conversationPictures'
import { measurePictures } from '../pictures/measurePictures'
import { resolveSandboxImageUrls } from '../pictures/uploadWorkspacePictures'
import { addToCanvas } from '../layout/addToCanvas'
import { readPlanFile } from './readPlanFile'
import type { PlanSource } from './readPlanFile'

export type OrganizeOutcome =
  | {
      status: 'success'
      canvasId: number
      nodeCount: number
      edgeCount: number
      /** An earlier canvas has grown. */
      incremental: boolean
    }
  | { status: 'empty' }
  /** There is none, or it can't be read. */
  | { status: 'noPlan'; error: string }
  /** The plan is whole, and didn't get to the canvas. */
  | { status: 'failed'; error: string }
  /** Nobody wants it any more. */
  | { status: 'left' }

export interface OrganizedTurns extends PlanSource {
  /** Asked right before the backend is told anything. */
  mayCreate(): boolean
}

async function organize(source: OrganizedTurns): Promise<OrganizeOutcome> {
  const { taskId, turns, run, mayCreate } = source
  const file = await readPlanFile(source)
  if (file.status === 'not_found')
    return { status: 'noPlan', error: t('canvas.chat.organizeNoPlanFile') }
  if (file.status === 'read_error')
    return {
      status: 'noPlan',
      error: t('canvas.chat.organizeReadFailed', { msg: file.message }),
    }
  const parsed = parseCanvasPlan(file.content)
  if (parsed.status === 'error') return { status: 'noPlan', error: parsed.message }
  const done = { turnCount: turns.length, planName: fileNameOf(file.path) }
  if (parsed.status === 'empty') {
    // An empty plan is noted as done too, unlike one that is missing or can't be parsed.
    noteOrganizedPart(taskId, done)
    return { status: 'empty' }
  }
  const { plan } = parsed
  // Repair has to come before the upload: freshly stored addresses are unknown to the
  // conversation, and could be taken for miscopied ones and replaced.
  const repaired = await repairPlanImageUrls(plan, collectConversationImageUrls(turns))
  await resolveSandboxImageUrls(plan, taskId)
  // Only web addresses are measured, so workspace pictures get a shape only once they are
  // uploaded.
  await measurePictures(plan)
  // Asked after the slow steps, since the user may have left meanwhile. Leaving here notes
  // nothing, though pictures may already be uploaded.
  if (!mayCreate()) return { status: 'left' }
  const added = await addToCanvas(taskId, plan, run)
  noteOrganizedPart(taskId, done)
  await rememberRun(taskId, { ...run, done: { ...done, canvasId: added.canvasId } })
  debugLog('canvas', '[canvas] organized', () => ({ taskId, path: file.path, repaired, ...added }))
  return { status: 'success', ...added }
}

/** Takes the plan that a turn has written to the conversation's canvas. Never rejects. */
export async function finalizeOrganize(source: OrganizedTurns): Promise<OrganizeOutcome> {
  // An error with an empty message gets the general text, so `error` isn't blank.
  const outcome = await organize(source).catch((error: unknown) => ({
    status: 'failed' as const,
    error: (error as Error).message || t('canvas.chat.organizeFailed'),
  }))
  // Picks out `noPlan` and `failed`, the two outcomes that carry an `error`.
  if ('error' in outcome) console.warn('[canvas] 整理失败', source.taskId, outcome.error)
  return outcome
}
