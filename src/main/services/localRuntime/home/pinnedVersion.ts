/*
 * Reads the version of the runtime package below the given root and returns it if it equals the
 * pin exactly; otherwise it throws.
 */
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { ZUV_PACKAGE_RELATIVE, ZUV_PINNED_VERSION } from './zuvPaths'

/** Fails unless the root holds the runtime that belongs to this program. */
export function assertPinnedZuvVersion(root: string): string {
  const file = path.join(root, ZUV_PACKAGE_RELATIVE, 'package.json')
  if (!existsSync(file))
    throw new Error(`zuv 运行时未安装：找不到 ${file}（请检查 zuv-runtime 是否完整）`)
  // Without a version this gives '', which can't match and is told as "unknown".
  const { version = '' } = JSON.parse(readFileSync(file, 'utf8')) as { version?: string }
  if (version === ZUV_PINNED_VERSION) return version
  const found = `实际 ${version || 'unknown'}，期望 ${ZUV_PINNED_VERSION}`
  throw new Error(
    `zuv 运行时版本不匹配：${found}。请勿使用全局 zuv，重新安装 zuv-runtime 后再启动。`,
  )
}
