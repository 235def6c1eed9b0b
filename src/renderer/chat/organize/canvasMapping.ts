import { shallowRef } from 'vue'
import { pageStore } from '../../classic/storage/pageStore'
import type { OrganizedPart } from './openRuns'

const CANVAS = 'corvale:chat-canvas:'
const CURSOR = 'corvale:chat-canvas-cursor:'
const PLANS = 'corvale:chat-canvas-plans:'

/** Page storage tells nobody of its changes. */
const changes = shallowRef(0)

function read(key: string, taskId: string): number {
  void changes.value
  const value = Number(taskId && pageStore.read(key + taskId))
  return Number.isInteger(value) && value > 0 ? value : 0
}

function write(key: string, taskId: string, value: number | string): void {
  if (taskId) pageStore.write(key + taskId, String(value))
  changes.value++
}

/** The canvas into which a conversation was organised. */
export const getMappedCanvasId = (taskId: string): number | null => read(CANVAS, taskId) || null

export function setMappedCanvasId(taskId: string, canvasId: number): void {
  if (Number.isInteger(canvasId) && canvasId > 0) write(CANVAS, taskId, canvasId)
}

/** So many of its turns lie on that canvas already. */
export const getOrganizeCursor = (taskId: string): number => read(CURSOR, taskId)
const setOrganizeCursor = (taskId: string, turns: number): void => write(CURSOR, taskId, turns)

/** Turns that the agent doesn't know any more are no past: what follows would count as organised. */
export function limitOrganizeCursor(taskId: string, turns: number): void {
  if (getOrganizeCursor(taskId) > turns) setOrganizeCursor(taskId, turns)
}

const laidOut = (taskId: string) => pageStore.readJson<string[]>(PLANS + taskId) ?? []

/** Agents name and read earlier plans: each is laid out once. */
export const isLaidOut = (taskId: string, planName: string): boolean =>
  laidOut(taskId).includes(planName)

export const lastLaidOut = (taskId: string): string | undefined => laidOut(taskId).at(-1)

export function noteOrganizedPart(taskId: string, { turnCount, planName }: OrganizedPart): void {
  setOrganizeCursor(taskId, turnCount)
  write(PLANS, taskId, JSON.stringify([...laidOut(taskId), planName]))
}

/** Page storage loses its last seconds in a crash. */
export function restoreOrganized(
  taskId: string,
  part: OrganizedPart & { canvasId: number },
  turns: number,
): void {
  if (isLaidOut(taskId, part.planName)) return
  setMappedCanvasId(taskId, part.canvasId)
  noteOrganizedPart(taskId, part)
  limitOrganizeCursor(taskId, turns)
}

/** The canvas is gone, and all that lay on it. */
export function removeMapping(taskId: string): void {
  pageStore.remove(CANVAS + taskId, CURSOR + taskId, PLANS + taskId)
  changes.value++
}
