import { execFile } from 'node:child_process'
import { readdir } from 'node:fs/promises'

/** What installing needs of the system; tests give tools of their own. */
export interface SystemTools {
  platform: NodeJS.Platform
  /** The running program. */
  executable: string
  list(folder: string): Promise<string[]>
  /** All that the command prints; rejects when it fails. */
  run(command: string, args: string[], env?: Record<string, string>): Promise<string>
}

const COMMAND_LIMITS = { timeout: 120_000, maxBuffer: 10 * 1_048_576, windowsHide: true }

export const systemTools: SystemTools = {
  platform: process.platform,
  executable: process.execPath,
  list: (folder) => readdir(folder),
  run: (command, args, env) =>
    new Promise((resolve, reject) => {
      const options = { ...COMMAND_LIMITS, env: { ...process.env, ...env } }
      execFile(command, args, options, (error, stdout, stderr) =>
        error ? reject(error) : resolve(stdout + stderr),
      )
    }),
}
