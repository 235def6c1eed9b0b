import { ModelFailure } from '../failure/failure'

/** Reasons with which services end an answer that isn't whole, though nothing else says so. */
const FAILED = /error|abort|insufficient_system_resource|malformed|pause_turn/i

export const brokenOff = (reason?: string) =>
  new ModelFailure(reason ? `模型中断了回答：${reason}` : '模型中断了回答', {
    meaning: 'broken off',
  })

/** What the reason that a service gives for the end of an answer means, unless the answer is whole. */
export function failedEnd(reason: string): ModelFailure | undefined {
  if (reason === 'model_context_window_exceeded')
    return new ModelFailure(reason, { meaning: 'too long' })
  return FAILED.test(reason) ? brokenOff(reason) : undefined
}
