import type { DBSchema, IDBPDatabase } from 'idb'
import { createDatabase } from '../../classic/storage/createDatabase'

/** Where a plan is laid out. */
export interface PlanTarget {
  canvasId: number
  /** Below what lay there before. */
  top: number
  /** An earlier canvas grows. */
  incremental: boolean
}

/** How far a conversation was organised: so many turns, the last ones by the plan of this name. */
export interface OrganizedPart {
  turnCount: number
  planName: string
}

/** One plan on its way from the agent to the canvas; stays known when it didn't get there. */
export interface OrganizeRun {
  /** Where the agent was asked to write it; absent for a plan that it wrote unasked. */
  outputPath?: string
  /** Turns before this one have nothing to do with it. */
  fromIndex: number
  /** The conversation had a canvas. */
  incremental: boolean
  /** A new canvas was asked for. */
  isCreating?: true
  /** Chosen once: whoever goes on with the run finds there what is created already. */
  target?: PlanTarget
  /** All of it is on the canvas. */
  done?: OrganizedPart & { canvasId: number }
  /** Nobody goes on with it unasked. */
  hasEnded?: true
}

interface Schema extends DBSchema {
  runs: { key: string; value: OrganizeRun }
}

const open = createDatabase<Schema>('canvas-runs', 'runs')

/** Without its memory an organise run works all the same, as long as nothing interrupts it. */
async function inMemory<Result>(
  use: (runs: IDBPDatabase<Schema>) => Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await use(await open())
  } catch (error) {
    console.warn('[canvas] 整理进度未能留存', (error as Error).message)
    return undefined
  }
}

export const openRun = (taskId: string) => inMemory((runs) => runs.get('runs', taskId))

/** Outlives a crash, which page storage does only after some seconds. */
export const rememberRun = (taskId: string, run: OrganizeRun) =>
  inMemory((runs) => runs.put('runs', run, taskId))

export const forgetRun = (taskId: string) => inMemory((runs) => runs.delete('runs', taskId))

export async function endRun(taskId: string): Promise<void> {
  const run = await openRun(taskId)
  if (run) await rememberRun(taskId, { ...run, hasEnded: true })
}
