/*
 * Answers two requests about experts: one makes sure that a task has its workspace, the other
 * copies the skills made in a task. Both check their ids before any work and turn whatever the
 * work throws into an answer with its message, so callers read `success` and need not catch.
 */
import type { ExpertService } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { getTaskDirPath } from '../tasks/taskIndex'
import { ensureTaskWorkspace } from '../tasks/taskService'
import { copyCreatedSkills } from './createdSkills/copyCreatedSkills'

/**
 * An id of 0 is given; a plain truth check would refuse it.
 */
const isGiven = (id: unknown) => id !== undefined && id !== null

/** Failures are told in the answer. */
export const expertService = {
  async ensureWorkspace(request) {
    // A missing request becomes an empty one and ends in the answer about `expertId`, not in a
    // throw.
    const { expertId, taskId } = request ?? {}
    if (!isGiven(expertId) || expertId === '')
      return { success: false, error: 'expertId is required' }
    if (!taskId) return { success: false, error: 'taskId is required' }
    try {
      return { success: true, workspaceDir: ensureTaskWorkspace(taskId) }
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`[Experts] expert:ensureWorkspace 失败: ${message}`)
      return { success: false, error: message }
    }
  },

  async copyCreatedSkills(request) {
    const { sourceTaskId, targetExpertId, force } = request ?? {}
    // Failures carry the empty lists too, so `copied` and `conflicts` can be read from every
    // answer.
    const none = { copied: [], conflicts: [] }
    if (!sourceTaskId || !isGiven(targetExpertId))
      return { success: false, ...none, error: 'sourceTaskId and targetExpertId are required' }
    try {
      // Nothing but a literal `true` forces; other truthy values count as no.
      const result = await copyCreatedSkills(getTaskDirPath(sourceTaskId), force === true)
      const outcome = `copied=${result.copied} conflicts=${result.conflicts.map(({ slug }) => slug)}`
      hostLog.info(`[Experts] copyCreatedSkills: ${sourceTaskId} → ${targetExpertId} ${outcome}`)
      // Conflicts are no failure: the answer is a success, and the caller finds them listed.
      return { success: true, ...result }
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`[Experts] expert:copyCreatedSkills 失败: ${message}`)
      return { success: false, ...none, error: message }
    }
  },
} satisfies ExpertService
