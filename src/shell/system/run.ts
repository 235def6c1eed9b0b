import { execFile, execFileSync, spawn } from 'node:child_process'

/** Runs the system's own tools, always with an argument list. Tests give one of their own. */
export interface CommandRunner {
  /** The output; rejects when the tool fails or is missing. */
  run(command: string, args: string[], input?: string | Buffer): Promise<Buffer>
  runSync(command: string, args: string[], input?: string | Buffer): Buffer
  /** Starts a program that lives on without this one. */
  detach(command: string, args: string[]): Promise<void>
}

const MAX_OUTPUT = 256 * 1024 * 1024

export const systemCommands: CommandRunner = {
  run: (command, args, input) =>
    new Promise((resolve, reject) => {
      const options = { encoding: 'buffer', maxBuffer: MAX_OUTPUT, windowsHide: true } as const
      const child = execFile(command, args, options, (error, stdout) =>
        error ? reject(error) : resolve(stdout),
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
}
