import { reapStaleZuvHost } from '../host/reapStaleZuvHost'
import { clearStaleCredentialLock, healCredentialRecords } from '../home/credentialRecords'
import { ensureZuvHomeLayout } from '../home/homeLayout'
import type { ProgramPlugins } from '../home/homeLayout'
import { migrateLegacyZuvHome } from '../home/legacyHome'
import { assertPinnedZuvVersion } from '../home/pinnedVersion'
import type { ZuvPaths } from '../home/zuvPaths'

/** Everything that has to be in order before a runtime starts in its home. */
export async function prepareRuntimeHome(
  paths: ZuvPaths,
  legacyHome: string,
  plugins: ProgramPlugins,
  log: (line: string) => void,
): Promise<void> {
  const { root, home } = paths
  assertPinnedZuvVersion(root)
  const reaped = await reapStaleZuvHost({ home })
  if (reaped) log(`[host] 回收残留 host pid=${reaped.pid}`)
  if (clearStaleCredentialLock(home)) log('[host] 已清理残留凭据写锁')
  const { migrated, sessions, projections, reason } = migrateLegacyZuvHome({ legacyHome, home })
  const counts = `migrated=${migrated} sessions=${sessions} projections=${projections}`
  log(`[migration] legacy zuv-home → ${home} ${counts}${reason ? ` reason=${reason}` : ''}`)
  const { changed, removedKeys, backupPath = '-' } = healCredentialRecords(home)
  if (changed) {
    const what = `${removedKeys.join(', ')}；备份 ${backupPath}`
    log(`[credentials] 已剔除 ${removedKeys.length} 个非法 records key（${what}）`)
  }
  ensureZuvHomeLayout(paths, plugins)
}
