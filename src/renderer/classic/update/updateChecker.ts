/*
 * Asks the host for a newer version, at intervals or on demand, and passes what is new on to the
 * silent download, which ends in the card. Records and card are shared by these steps, so a
 * skipped version, a package on disk or an open card each influence the next check. Checks run one
 * at a time. Only a check made by the user answers with a toast when there is nothing to offer or
 * the check fails.
 */
import type { UpdateInfo } from '../../../shared/update'
import { log } from '../text/hostLog'
import { createSilentDownload } from './silentDownload'
import { createUpdateNotice } from './updateNotice'
import { createUpdateRecords } from './updateRecords'
import { compareVersion, isDismissedVersion } from './versions'

const POLLING_INTERVAL_MS = 600_000

/**
 * Logs the outcome and returns the text for the user. When the server names 1.9.9 and 2.0.0 is
 * installed, the comparison is negative and the text leaves the version out.
 */
function reportNone({ latestVersion, currentVersion }: UpdateInfo): string {
  const isBehind =
    latestVersion && currentVersion && compareVersion(latestVersion, currentVersion) < 0
  if (isBehind) {
    log(
      `[Update] ⚠️ 后端 latest_version (${latestVersion}) 落后于本地 (${currentVersion})，疑似后端版本元数据未同步，请联系后端核对 /qf/check_update 返回值`,
    )
    return '当前已是最新版本'
  }
  log(`[Update] 当前已是最新版本 (${currentVersion})`)
  return currentVersion ? `当前已是最新版本 v${currentVersion}` : '当前已是最新版本'
}

/** Looks for new versions, fetches them in the background and offers to install them. */
export function createUpdateChecker() {
  const records = createUpdateRecords()
  const notice = createUpdateNotice(records)
  const silentDownload = createSilentDownload(records, notice.show)
  let running: Promise<void> | undefined
  let polling: ReturnType<typeof setInterval> | undefined

  /** Whether the offer is news to the user; a card for another version makes room. */
  function isNews({ latestVersion }: UpdateInfo, force: boolean): boolean {
    const announced = notice.version()
    if (announced === undefined) return true
    // The poll passes over a version whose card is already open. A forced check goes on, and the
    // card then stays as it is.
    if (announced === latestVersion) {
      if (!force) log(`[Update] toast 已显示版本 ${latestVersion}，同版本跳过`)
      return force
    }
    log(`[Update] 检测到更新版本变化: ${announced} → ${latestVersion}，刷新`)
    notice.withdraw()
    records.setPackageAside()
    return true
  }

  async function runCheckForUpdate(force: boolean, byUser: boolean): Promise<void> {
    const answer = (text: string, type: string) => {
      if (byUser) window.showToast?.(text, type)
    }
    const token = window.AuthUtils?.getAuthToken()
    if (!window.api?.checkUpdate) {
      log('[Update] window.api.checkUpdate 不存在')
      return answer('当前无法检查更新，请稍后重试', 'warning')
    }
    const info = await window.api.checkUpdate({ token })
    if (!info?.success) {
      log(`[Update] 检查更新失败: ${info?.error || '未知错误'}`)
      return answer('检查更新失败，请稍后重试', 'error')
    }
    if (!info.hasUpdate) return answer(reportNone(info), 'success')

    // Asking by hand brings a skipped version back.
    if (byUser) records.forgetDismissed()
    const dismissed = records.dismissed()
    if (!info.forceUpdate && isDismissedVersion(info.latestVersion, dismissed))
      return log(`[Update] 用户已跳过版本 ${dismissed}，不再提醒（latest=${info.latestVersion}）`)
    log(`[Update] 发现新版本: ${info.currentVersion} → ${info.latestVersion}`)
    const releaseNotes = records.releaseNotes(info.releaseNotes)
    // Not awaited, so the check ends while the download goes on. Later checks can then run, and
    // the download itself turns away a second start.
    if (isNews(info, force))
      void silentDownload.run({ ...info, releaseNotes, notifyNoUpdate: byUser })
  }

  // Catches whatever the check throws, so those who share or await the running check don't get a
  // rejection.
  async function check(force: boolean, byUser: boolean): Promise<void> {
    try {
      await runCheckForUpdate(force, byUser)
    } catch (error) {
      log(`[Update] 检查更新异常: ${(error as Error).message}`)
      if (byUser) window.showToast?.('检查更新失败，请稍后重试', 'error')
    }
  }

  async function checkForUpdate(force = false, notifyNoUpdate = false): Promise<void> {
    if (running && !notifyNoUpdate) {
      log('[Update] 已有更新检查在进行中，复用其结果，不重复发起')
      return running
    }
    if (running) log('[Update] 已有更新检查在进行中，等待结束后重新检查（用户主动触发）')
    // A loop, because several callers may wait for the same check: the first to resume sets its
    // own, and the others have to wait again.
    while (running) await running
    const own = check(force, notifyNoUpdate).finally(() => (running = undefined))
    running = own
    return own
  }

  return {
    checkForUpdate,
    startUpdatePolling(): void {
      if (polling) return
      // Runs without force and without the user's mark, so a poll that finds nothing or fails
      // stays silent on screen.
      polling = setInterval(() => void checkForUpdate(), POLLING_INTERVAL_MS)
      log(`[Update] 已启动版本更新轮询，间隔 ${POLLING_INTERVAL_MS / 1000}s`)
    },
    stopUpdatePolling(): void {
      clearInterval(polling)
      // Without this, startUpdatePolling would take the stopped timer for a running one and
      // return.
      polling = undefined
    },
    isUpdateSilentDownloading: silentDownload.isRunning,
  }
}
