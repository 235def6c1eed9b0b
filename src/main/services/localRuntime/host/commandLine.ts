/*
 * Asks the system for a process's command line, through PowerShell on Windows and ps elsewhere.
 * Backslashes become "/", so that callers can look for a path in one spelling.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const run = promisify(execFile)

const LIST_PROCESS: Record<string, (pid: number) => [string, string[]]> = {
  win32: (pid) => [
    'powershell.exe',
    [
      '-NoProfile',
      '-NonInteractive',
      '-Command',
      `(Get-CimInstance Win32_Process -Filter "ProcessId=${pid}").CommandLine`,
    ],
  ],
}

const listWithPs = (pid: number): [string, string[]] => [
  'ps',
  ['-o', 'command=', '-p', String(pid)],
]

/** How a process was started, always with "/"; empty when the system doesn't tell. */
export async function readCommandLine(pid: number, platform = process.platform): Promise<string> {
  const [program, args] = (LIST_PROCESS[platform] ?? listWithPs)(pid)
  // A program that can't be run or that fails, as ps does for a process already gone, counts as
  // empty output.
  const { stdout } = await run(program, args, { windowsHide: true }).catch(() => ({ stdout: '' }))
  return stdout.trim().replaceAll('\\', '/')
}
