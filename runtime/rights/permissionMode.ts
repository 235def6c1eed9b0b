/**
 * Turns a given text into a permission mode: undefined becomes workspace-write, an empty or
 * unknown text throws.
 */
const MODES = ['read-only', 'workspace-write', 'danger-full-access'] as const

export type PermissionMode = (typeof MODES)[number]

export function readPermissionMode(given = 'workspace-write'): PermissionMode {
  const mode = MODES.find((one) => one === given)
  if (!mode) throw new Error(`Unknown permission mode: ${given}`)
  return mode
}
