/*
 * Has the host download the package of an offer while no card is shown, then passes the offer on
 * to the function that shows it. The path of the file goes along when the download succeeded;
 * otherwise it is undefined and the offer is shown all the same. A package already on record skips
 * the download.
 */
import { log } from '../text/hostLog'
import type { UpdateOffer } from './updateOffer'
import type { UpdateRecords } from './updateRecords'
import { deriveFilename } from './versions'

/** Fetches a package before the user hears of it; without one the card downloads it itself. */
export function createSilentDownload(records: UpdateRecords, show: (offer: UpdateOffer) => void) {
  let isRunning = false

  async function fetchPackage({ downloadUrl, latestVersion }: UpdateOffer) {
    if (!window.api.silentDownloadUpdate) {
      log('[Update] 不支持静默下载 API，退化为旧流程')
      return undefined
    }
    try {
      const filename = deriveFilename(downloadUrl, latestVersion)
      const result = await window.api.silentDownloadUpdate({ url: downloadUrl, filename })
      if (result.success) {
        records.keepPackage({ version: latestVersion, path: result.path })
        log(`[Update] 静默下载完成: ${result.path}`)
        return result.path
      }
      log(`[Update] 静默下载失败: ${result.error || '未知错误'}，退化为旧流程`)
    } catch (error) {
      log(`[Update] 静默下载异常: ${(error as Error).message}，退化为旧流程`)
    }
    return undefined
  }

  return {
    isRunning: () => isRunning,
    async run(offer: UpdateOffer): Promise<void> {
      const { latestVersion, downloadUrl, notifyNoUpdate } = offer
      if (isRunning) {
        log('[Update] 新版本安装包正在后台静默下载中，跳过本次重复请求')
        if (notifyNoUpdate) window.showToast?.(`新版本 v${latestVersion} 正在后台下载中…`, 'info')
        return
      }
      // The record is matched by version, so a package kept for 2.0.0 does not serve an offer of
      // 2.1.0.
      const known = records.packageOf(latestVersion)
      if (known) {
        log(`[Update] 版本 ${latestVersion} 已下载完成，直接弹 toast`)
        return show({ ...offer, downloadedFilePath: known })
      }
      // Set before the first await, so that a call arriving during the download turns back above.
      isRunning = true
      log(`[Update] 开始后台静默下载: ${downloadUrl}`)
      window.showToast?.(`发现新版本 v${latestVersion}，正在后台下载…`, 'info')
      const downloadedFilePath = await fetchPackage(offer)
      // fetchPackage turns a failed download into undefined instead of throwing, so the flag is
      // cleared after a failure too.
      isRunning = false
      show({ ...offer, downloadedFilePath })
    },
  }
}
