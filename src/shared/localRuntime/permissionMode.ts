const ZUV_PERMISSION_MODES = ['read-only', 'workspace-write', 'danger-full-access'] as const

/** What agents may do without asking. */
export type ZuvPermissionMode = (typeof ZUV_PERMISSION_MODES)[number]

export const DEFAULT_ZUV_PERMISSION_MODE: ZuvPermissionMode = 'workspace-write'

export function assertZuvPermissionMode(value: string): ZuvPermissionMode {
  const mode = ZUV_PERMISSION_MODES.find((one) => one === value)
  if (!mode)
    throw new Error(`不支持的权限档：${value}（允许：${ZUV_PERMISSION_MODES.join(' / ')}）`)
  return mode
}

/** What an agent reads of a call that its user didn't allow. */
export const REFUSED_BY_USER = 'The user refused this.'
