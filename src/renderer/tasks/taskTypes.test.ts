/*
 * Pins down where new tasks and canvases run when little is said about them, and what fixes that
 * choice.
 */
import { expect, test } from 'vitest'
import { isCanvasTaskTypeLocked, resolveCanvasTaskType, resolveNewTaskType } from './taskTypes'
import type { CanvasRuntime } from './taskTypes'

test.each([
  [undefined, 'local'],
  ['', 'local'],
  ['local', 'local'],
  ['LOCAL', 'cloud'],
])('a new task of type %j runs in: %s', (given, expected) => {
  expect(resolveNewTaskType(given)).toBe(expected)
})

// A runtime mode outranks the sandbox in the first row. In the second, ' local ' is trimmed to
// 'local', so the missing default decides and gives 'local'.
test.each<[CanvasRuntime, string, boolean]>([
  [{ runtimeMode: 'cloud', sandboxId: 'local' }, 'cloud', true],
  [{ sandboxId: ' local ' }, 'local', false],
  [{ sandboxId: 'sb-1', defaultTaskType: 'local' }, 'cloud', false],
  [{ defaultTaskType: 'cloud' }, 'cloud', false],
])('canvas %j runs in %s, for good: %s', (canvas, type, isLocked) => {
  expect(resolveCanvasTaskType(canvas)).toBe(type)
  expect(isCanvasTaskTypeLocked({ runtimeMode: canvas.runtimeMode })).toBe(isLocked)
})
