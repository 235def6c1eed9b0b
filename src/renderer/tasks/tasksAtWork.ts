type Answer = (taskId: string) => boolean

let answer: Answer = () => false

/** Whoever drives conversations tells here which of them run. */
export function tellWhichWork(isWorking: Answer): void {
  answer = isWorking
}

/** Its agent works, or waits for the user. */
export const isAtWork: Answer = (taskId) => answer(taskId)
