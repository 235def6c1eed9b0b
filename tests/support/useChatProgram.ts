import { beforeAll } from 'vitest'
import { useChat } from './chat'
import { enterApplication } from './enterApplication'
import { launchProgram } from './launchProgram'
import type { LaunchOptions } from './launchProgram'
import { useProgram } from './useProgram'

/** Runs one program for all tests of a file, with somebody signed in who talks to agents. */
export function useChatProgram(options: LaunchOptions = {}) {
  const inUse = useProgram({ signedIn: false, ...options })
  // What is out of sight isn't drawn.
  const showAll = () => inUse.program.page.setViewport({ width: 1400, height: 4000 })
  beforeAll(async () => {
    await showAll()
    await enterApplication(inUse.program.page, inUse.workplace)
  })
  return {
    inUse,
    chat: useChat(() => inUse.program.page),
    /** Once more, after a test has ended it. */
    async start(): Promise<void> {
      inUse.program = await launchProgram(inUse.workplace, options)
      await showAll()
    },
  }
}
