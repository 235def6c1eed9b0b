import type { Shell } from './types'

export type * from './types'

let current: Shell | undefined

/** Called once, first thing in the host program; tests install a fake. */
export function installShell(shell: Shell): void {
  current = shell
}

export function getShell(): Shell {
  if (!current) throw new Error('The desktop shell is not installed yet')
  return current
}
