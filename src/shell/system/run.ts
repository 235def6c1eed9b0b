import { execFile, execFileSync, spawn } from 'node:child_process'

/** Runs the system's own tools, always with an argument list. Tests give one of their own. */
export interface CommandRunner {
  /** The output; rejects when the tool fails, with its status and `stderr`, or is missing. */
  run(command: string, args: string[], input?: string | Buffer): Promise<Buffer>
  runSync(command: string, args: string[], input?: string | Buffer): Buffer
  /** Starts a program that lives on without this one. */
  detach(command: string, args: string[]): Promise<void>
  /** The same, but a program that fails within a moment rejects; some run as long as their file is open. */
  launch(command: string, args: string[]): Promise<void>
}

/** By then a tool that can't do its work has said so. */
const MOMENT_MS = 1_000

const MAX_OUTPUT = 256 * 1024 * 1024

export const systemCommands: CommandRunner = {
  run: (command, args, input) =>
    new Promise((resolve, reject) => {
      const options = { encoding: 'buffer', maxBuffer: MAX_OUTPUT, windowsHide: true } as const
      const child = execFile(command, args, options, (error, stdout, stderr) =>
        error ? reject(Object.assign(error, { status: child.exitCode, stderr })) : resolve(stdout),
      )
      child.stdin?.on('error', () => {})
      child.stdin?.end(input)
    }),
  runSync: (command, args, input) =>
    execFileSync(command, args, {
      input,
      maxBuffer: MAX_OUTPUT,
      windowsHide: true,
      stdio: 'pipe',
    }),
  detach: (command, args) =>
    new Promise((resolve, reject) => {
      const child = spawn(command, args, { detached: true, stdio: 'ignore' })
      child.on('error', reject)
      child.on('spawn', () => {
        child.unref()
        resolve()
      })
    }),
  launch: (command, args) =>
    new Promise((resolve, reject) => {
      const child = spawn(command, args, { detached: true, stdio: 'ignore' })
      child.unref()
      const moment = setTimeout(resolve, MOMENT_MS)
      child.on('error', reject)
      child.on('exit', (status) => {
        clearTimeout(moment)
        if (status === 0) resolve()
        else reject(new Error(`${command} failed with status ${status}`))
      })
    }),
}
