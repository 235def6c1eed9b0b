/*
 * Stands in for the command runner in tests: each call is recorded in order, then answered by a
 * function.
 */
import type { CommandRunner } from './run'

export type Call = [command: string, args: string[], input?: string]

/** Answers in place of the system's tools; a thrown error is a tool that fails. */
export function fakeCommands(answer: (...call: Call) => string | void = () => {}) {
  const calls: Call[] = []
  const run = (command: string, args: string[], input?: string | Buffer): Buffer => {
    // Input is left out when not given, so such a call compares equal to a pair.
    const call: Call = input === undefined ? [command, args] : [command, args, String(input)]
    calls.push(call)
    return Buffer.from(answer(...call) ?? '')
  }
  const commands: CommandRunner = {
    run: async (...call) => run(...call),
    runSync: run,
    // Being async, these turn a thrown error into a rejection; `runSync` throws it directly.
    detach: async (...call) => void run(...call),
    launch: async (...call) => void run(...call),
  }
  return { commands, calls }
}

export const toolFailure = (status: number, stderr = '') =>
  Object.assign(new Error('failed'), { status, stderr: Buffer.from(stderr) })
