import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import type { Socket } from 'node:net'

const IS_WINDOWS = process.platform === 'win32'
const LOOK_MS = 1000

const running = new Map<ChildProcess, () => void>()
process.on('exit', () => running.forEach((end) => end()))

/** Waits for the end of its input, which comes with the end of this process, however sudden. */
const guard = (pid: number): ChildProcess =>
  IS_WINDOWS
    ? spawn('cmd.exe', ['/d', '/c', `set /p _= & taskkill /pid ${pid} /t /f`], {
        stdio: ['pipe', 'ignore', 'ignore'],
        windowsHide: true,
      })
    : spawn('/bin/sh', ['-c', `read _; kill -9 -${pid}`], {
        stdio: ['pipe', 'ignore', 'ignore'],
        // Or whatever ends our group would end it first.
        detached: true,
      })

/** What a command has left running in the background is still of its group. */
function isGroupAlive(pid: number): boolean {
  try {
    return !IS_WINDOWS && process.kill(-pid, 0)
  } catch {
    return false
  }
}

/**
 * Lets no command outlive the process that was asked to run it.
 * @returns how to end it before, with all that it has started
 */
function endWithUs(child: ChildProcess): () => void {
  const { pid } = child
  if (pid === undefined) return () => {}
  const end = () => {
    if (IS_WINDOWS) spawn('taskkill', ['/pid', String(pid), '/t', '/f'], { stdio: 'ignore' })
    else
      try {
        process.kill(-pid, 'SIGKILL')
      } catch {
        // It has ended by itself.
      }
  }
  const guarding = guard(pid)
  guarding.on('error', () => {}).unref()
  running.set(child, end)
  // The number of a group that is gone may pass on to a program that is none of ours.
  function letGo(): void {
    if (isGroupAlive(pid!)) return void setTimeout(letGo, LOOK_MS).unref()
    running.delete(child)
    guarding.kill('SIGKILL')
  }
  child.on('close', letGo)
  return end
}

/** Begins once it hears that somebody watches over it, and not at all when that never comes. */
const AFTER_WORD = 'read _ <&3 || exit; exec 3<&-; exec "$0" "$@"'

/**
 * Starts a command in a group of its own, which ends with this process even if that is killed at once.
 * @returns the command, and how to end it with all that it has started
 */
export function startCommand(
  program: string,
  args: string[],
  options: { cwd: string; env: NodeJS.ProcessEnv },
): { child: ChildProcess; stop: () => void } {
  if (IS_WINDOWS) {
    const child = spawn(program, args, { ...options, windowsHide: true })
    child.stdin.end()
    return { child, stop: endWithUs(child) }
  }
  const child = spawn('/bin/sh', ['-c', AFTER_WORD, program, ...args], {
    ...options,
    stdio: ['ignore', 'pipe', 'pipe', 'pipe'],
    detached: true,
  })
  const stop = endWithUs(child)
  const word = child.stdio[3] as Socket
  word.on('error', () => {}).resume()
  word.end('\n')
  return { child, stop }
}
