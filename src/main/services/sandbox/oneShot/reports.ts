/*
 * Reports the course of a one-shot prompt in two streams: events for the prompt itself, and
 * results for the task, which are sent only if there is a task id. One closure holds the random id
 * and the timer, so the reports of all attempts share them. A run opens with a start, may stumble
 * between attempts, and closes with a success or a failure.
 */
import { randomUUID } from 'node:crypto'
import { reportBusiness, reportSandboxTaskResult, startTiming } from '../../report'
import type { SandboxConversation } from '../backend/types'
import type { OneShotOptions } from './types'

interface Failure {
  /** The one that was asked, as far as there is one. */
  conversation?: SandboxConversation
  category: string
  text: string
  /**
   * Counted from zero, so it equals the retries already made: the second run reports retry_count
   * 1.
   */
  attempt: number
}

/** Tells how a prompt goes: itself, and the task that it belongs to. */
export function createOneShotReports(options: OneShotOptions) {
  const id = randomUUID()
  const timer = startTiming()
  const { scene = '', model = '', taskId, taskType } = options

  const prompt = (status: string, fields: object = {}) =>
    reportBusiness({
      name: 'sandbox_prompt',
      stage: 'session_prompt',
      prompt_status: status,
      dialogue_id: id,
      conversation_id: id,
      scene,
      model,
      ...fields,
    })

  function task(status: string, fields: object): void {
    if (!taskId) return
    // A failure of a task that was overtaken is reported as 'cancel', with its error fields kept.
    // The prompt event still says 'fail'.
    const isOvertaken = status === 'fail' && options.isSuperseded?.()
    reportSandboxTaskResult({
      task_id: taskId,
      task_type: taskType || scene,
      status: isOvertaken ? 'cancel' : status,
      source: 'acp',
      ...fields,
    })
  }

  // Without a conversation, as when the first request for one fails, session_id is undefined and
  // sandbox_id is ''.
  const fieldsOf = ({ conversation, category, text }: Failure) => ({
    session_id: conversation?.session_id,
    sandbox_id: conversation?.sandbox_id ?? '',
    error_code: category,
    error_msg: text,
    error_category: category,
  })

  return {
    started(): void {
      prompt('start')
      task('start', { retry_count: 0 })
    },
    succeeded(conversation: SandboxConversation, stopReason: string, attempt: number): void {
      const { session_id, sandbox_id = '' } = conversation
      const place = { session_id, sandbox_id, duration_ms: timer.elapsed() }
      prompt('success', { ...place, stop_reason: stopReason })
      task('success', { ...place, retry_count: attempt })
    },
    /** Another attempt follows. */
    stumbled: (failure: Failure) =>
      task('fail', { ...fieldsOf(failure), retry_count: failure.attempt }),
    failed(failure: Failure, log_level: 'warn' | 'error'): void {
      const fields = { ...fieldsOf(failure), duration_ms: timer.elapsed() }
      prompt('fail', { ...fields, log_level })
      task('fail', { ...fields, retry_count: failure.attempt })
    },
  }
}
