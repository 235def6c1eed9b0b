import type { TaskMessage } from '../../src/renderer/chat/sending/taskMessage'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

export const beginTask = (): string =>
  useTaskStore().create({ title: 'Poster', taskType: 'cloud' }).id

/** A message as the composer hands it over. */
export const message = (prompt: string, more: Partial<TaskMessage> = {}): TaskMessage => ({
  prompt,
  attachments: [],
  inspirations: [],
  expert: null,
  skill: null,
  ...more,
})

export const file = {
  id: 'a',
  type: 'file',
  name: 'a.pdf',
  size: 1,
  mediaType: 'application/pdf',
  dataUrl: 'data:application/pdf;base64,eA==',
} as const
