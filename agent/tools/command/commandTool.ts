/*
 * Builds the tool that runs a shell command in one fixed folder. The shell is chosen once, when
 * the tool is made, and also gives the tool its name. Each call waits for permission, makes sure
 * of the folder and passes the command to runCommand; output is returned for status 0 and thrown
 * for any other end.
 */
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { text } from '../tool'
import type { Call, Tool } from '../tool'
import { commandEnvironment } from './environment'
import { runCommand } from './runCommand'

const DEFAULT_SECONDS = 120
/**
 * A longer wait is cut down to this: 7200 becomes 1800, while 0 or -5 becomes 120.
 */
const MOST_SECONDS = 1800

interface Shell {
  name: 'bash' | 'pwsh'
  program: string
  args: string[]
}

function findShell(): Shell {
  if (process.platform === 'win32') {
    const args = ['-NoProfile', '-NonInteractive', '-Command']
    return { name: 'pwsh', program: 'powershell.exe', args }
  }
  // The first path that exists wins, and /bin/sh steps in when there is none.
  const program = ['/bin/bash', '/usr/bin/bash', '/usr/local/bin/bash'].find((one) =>
    existsSync(one),
  )
  return { name: 'bash', program: program ?? '/bin/sh', args: ['-c'] }
}

export interface CommandOptions {
  cwd: string
  env: NodeJS.ProcessEnv
  /** Values that no command may see. */
  secrets(): string[]
  /** Fails when the command may not run. */
  allow(command: string, call: Call): Promise<void>
}

export function commandTool({ cwd, env, secrets, allow }: CommandOptions): Tool {
  const { name, program, args: shellArgs } = findShell()
  return {
    name,
    kind: 'execute',
    description: `Run a command with ${name} in the workspace, once the user has allowed it. Nobody can type into it.`,
    properties: {
      command: text,
      timeout: { type: 'number', description: `Seconds; ${DEFAULT_SECONDS} by default` },
    },
    required: ['command'],
    subject: 'command',
    changes: true,
    async run(call) {
      const { command, timeout = DEFAULT_SECONDS } = call.args
      // A refusal comes as a rejection, so this has to stand before the folder is made or a
      // process starts.
      await allow(command, call)
      // Some say 0 where they mean none.
      const seconds = Math.min(timeout > 0 ? timeout : DEFAULT_SECONDS, MOST_SECONDS)
      // Somebody may have removed it, and no program starts in a folder that is missing.
      await mkdir(cwd, { recursive: true })
      const { output, status } = await runCommand({
        program,
        args: [...shellArgs, command],
        cwd,
        env: commandEnvironment(env, secrets()),
        limitMs: seconds * 1000,
        signal: call.turn.signal,
      })
      // An undefined status means that the time ran out, so it is handled before the comparison
      // with 0, which it would also fail.
      if (status === undefined) throw new Error(`${output}\n(Stopped after ${seconds} s)`.trim())
      if (status !== 0) throw new Error(`${output}\n(Ended with status ${status})`.trim())
      return output || '(no output)'
    },
  }
}
