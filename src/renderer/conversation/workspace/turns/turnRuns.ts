import type { WorkspaceState } from '../types'

/** One prompt of this page, from the send to its answer. */
export interface TurnRun {
  /** Resolves when the user stops it. */
  stopped: Promise<void>
  isStopped: boolean
  stop(): void
}

function createRun(): TurnRun {
  let resolve = () => {}
  const run: TurnRun = {
    stopped: new Promise((settle) => (resolve = settle)),
    isStopped: false,
    stop() {
      run.isStopped = true
      resolve()
    },
  }
  return run
}

/** Knows the one prompt that runs. One that was given up settles later, and touches no newer one. */
export function createTurnRuns({
  isPrompting,
  isPromptSent,
}: Pick<WorkspaceState, 'isPrompting' | 'isPromptSent'>) {
  let current: TurnRun | undefined
  let hasSent = false
  let tellReceipt: (() => void) | undefined

  function finish(run: TurnRun | undefined): void {
    if (run !== current) return
    current = tellReceipt = undefined
    isPrompting.value = isPromptSent.value = false
  }

  return {
    /** `onReceived` is called once it is known that the agent has the prompt. */
    begin(onReceived?: () => void): TurnRun {
      current?.stop()
      current = createRun()
      tellReceipt = onReceived
      hasSent = true
      isPrompting.value = true
      isPromptSent.value = false
      return current
    },
    /** From the first prompt or stop on this page knows itself when it is answered. */
    hasSent: () => hasSent,
    isCurrent: (run: TurnRun) => run === current,
    finish,
    /** The agent works on the prompt, so it has it. */
    noteReceived(): void {
      if (!isPromptSent.value) return
      tellReceipt?.()
      tellReceipt = undefined
    },
    /** Also shows a turn as over that another page had sent. */
    stop(): void {
      // What its agent still says must not show it as running again.
      hasSent = true
      current?.stop()
      finish(current)
    },
    forget: () => void (hasSent = false),
  }
}

export type TurnRuns = ReturnType<typeof createTurnRuns>
