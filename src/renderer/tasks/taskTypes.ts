/*
 * Decides whether a task or a canvas runs on this machine or in the cloud, and whether a canvas
 * may still change.
 */
import { normalizeTaskType, TASK_TYPE_LOCAL } from '../../shared/taskType'
import type { TaskType } from '../../shared/taskType'

const FACTORY_DEFAULT_TASK_TYPE = TASK_TYPE_LOCAL

/**
 * A missing type gets no local default here, unlike in a new task.
 */
export const resolveTaskType = (task?: { taskType?: string } | null): TaskType =>
  normalizeTaskType(task?.taskType)

/**
 * `||` rather than `??`, so that an empty string takes the local default too.
 */
export const resolveNewTaskType = (taskType?: string): TaskType =>
  normalizeTaskType(taskType || FACTORY_DEFAULT_TASK_TYPE)

export interface CanvasRuntime {
  runtimeMode?: string
  sandboxId?: string
  defaultTaskType?: string
}

/** A canvas from before task types lives where its sandbox is. */
export function resolveCanvasTaskType(canvas: CanvasRuntime): TaskType {
  const { runtimeMode, sandboxId, defaultTaskType } = canvas
  if (runtimeMode === 'local' || runtimeMode === 'cloud') return runtimeMode
  const sandbox = sandboxId?.trim()
  // 'sb-1' means cloud even if the default says local; a missing, blank or 'local' id leaves the
  // choice to the default.
  return sandbox && sandbox !== 'local' ? 'cloud' : resolveNewTaskType(defaultTaskType)
}

/**
 * Any one of these is enough to lock the type.
 */
export interface CanvasUse {
  pageLocked?: boolean
  runtimeMode?: string
  hadSessionBeforeInit?: boolean
  turnCount?: number
}

/** A conversation can't move between this machine and the cloud. */
export const isCanvasTaskTypeLocked = (use: CanvasUse): boolean =>
  Boolean(use.pageLocked || use.runtimeMode || use.hadSessionBeforeInit || (use.turnCount ?? 0) > 0)
