/*
 * Gives orderTasks one mixed list and compares only the titles that come back.
 */
import { expect, test } from 'vitest'
import type { TaskRecord } from '../../tasks/taskRecord'
import { orderTasks } from './orderTasks'

test('unfinished tasks lead, then the latest, then those without a time as they came', () => {
  // 'paused' isn't among the finished states, so it ranks with 'in-progress', and its 200 beats
  // 100. The times 0 and -5 both count as none, whatever the status, and the stable sort keeps
  // those two as they came.
  const tasks = [
    ['first without a time', 'in-progress', 0],
    ['done just now', 'completed', 900],
    ['failed before', 'failed', 800],
    ['running for long', 'in-progress', 100],
    ['of an unknown state', 'paused', 200],
    ['before the epoch', 'completed', -5],
  ].map(([title, status, updatedAt]) => ({ title, status, updatedAt }) as TaskRecord)
  expect(orderTasks(tasks).map((task) => task.title)).toEqual([
    'of an unknown state',
    'running for long',
    'done just now',
    'failed before',
    'first without a time',
    'before the epoch',
  ])
})
