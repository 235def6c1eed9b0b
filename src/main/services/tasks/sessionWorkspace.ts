/*
 * Maps session keys, task ids and canvas ids to folders under userData by joining paths, without
 * touching the disk. resolveSessionWorkspace reads the form of the key to choose between the
 * canvas and the task folders.
 */
import path from 'node:path'

const TASKS_DIR = 'tasks'
const CANVAS_DIR = 'canvas-local'

/** Ids come from the page, and name one folder each. */
function sanitizeSegment(segment: string): string {
  if (!segment || segment === '.' || segment === '..' || /[/\\\0]/.test(segment))
    throw new Error(`非法的目录名：${segment}`)
  return segment
}

export const resolveTasksRoot = (userData: string) => path.join(userData, TASKS_DIR)

export const resolveTaskWorkspace = (userData: string, taskId: string) =>
  path.join(resolveTasksRoot(userData), sanitizeSegment(taskId))

export const resolveCanvasRoot = (userData: string) => path.join(userData, CANVAS_DIR)

export const resolveCanvasWorkspace = (userData: string, canvasId: number | string) =>
  path.join(resolveCanvasRoot(userData), String(canvasId))

/** The folder of a session's local workspace; nothing is created. */
export function resolveSessionWorkspace(userData: string, sessionKey: string): string {
  // The key canvas-ai-007 captures 7 and leads to canvas-local/7; canvas-0 has no digit from 1 to
  // 9, so it becomes the task folder tasks/canvas-0.
  const canvas = /^canvas-(?:ai-)?0*([1-9]\d*)$/.exec(sessionKey)
  return canvas
    ? resolveCanvasWorkspace(userData, canvas[1]!)
    : resolveTaskWorkspace(userData, sessionKey)
}
