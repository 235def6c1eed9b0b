/*
 * Carries out a click on the main button of an update card. The click installs the package on
 * record for the offered version or, without one, has the host download it while the card shows
 * the progress. An installation that fails goes over to a fresh download, and a failed download
 * leaves the card ready for another click.
 */
import type { DownloadProgress } from '../../../shared/update'
import { log } from '../text/hostLog'
import { describeFailure } from './describeFailure'
import type { UpdateCard } from './updateCard'
import type { UpdateOffer } from './updateOffer'
import type { UpdateRecords } from './updateRecords'
import { deriveFilename } from './versions'

const SHOWN_AFTER_SUCCESS_MS = 2000

const isMac = () => navigator.userAgent.includes('Mac')

/**
 * Without a known total there is no percentage to show, so the text counts megabytes: 1572864
 * received bytes read as 1.5 MB.
 */
function progressText({ percent, received, total }: DownloadProgress): string {
  return total > 0 ? `下载中 ${percent}%` : `下载中 ${(received / 1024 / 1024).toFixed(1)} MB`
}

/** What the main button of a card does: install the package, or download it first. */
export function createInstaller(
  offer: UpdateOffer,
  records: UpdateRecords,
  card: () => UpdateCard,
  close: () => void,
) {
  // Keeps a second download from starting beside the first; it is reset when the download ends, so
  // that a retry gets through.
  let isDownloading = false
  const closeSoon = () => void setTimeout(close, SHOWN_AFTER_SUCCESS_MS)

  async function download(): Promise<void> {
    if (isDownloading) return
    if (!offer.downloadUrl) return card().showFailure('下载链接缺失')
    isDownloading = true
    card().showDownload()
    const stopListening = window.api.onUpdateDownloadProgress((progress: DownloadProgress) =>
      card().showProgress(progress.percent, progressText(progress)),
    )
    // The card can go away in the middle of a download, and then it ends the listening itself.
    // After a finished download the same function runs twice, here and in the finally block.
    card().onClose(stopListening)
    try {
      const filename = deriveFilename(offer.downloadUrl, offer.latestVersion)
      const result = await window.api.downloadUpdate({ url: offer.downloadUrl, filename })
      if (result?.success) {
        card().showProgress(
          100,
          isMac() ? '下载完成，正在安装并重启…' : '下载完成，正在打开安装包…',
        )
        closeSoon()
      } else card().showFailure(`下载失败：${describeFailure(result?.error)}`)
    } catch (error) {
      card().showFailure(`下载异常：${describeFailure((error as Error).message)}`)
    } finally {
      stopListening()
      isDownloading = false
    }
  }

  async function downloadAgain(text: string): Promise<void> {
    // The record goes first: should the download fail too, the next click finds no package and
    // downloads again instead of opening the same file.
    records.forgetPackage()
    card().showWork(text)
    await download()
  }

  async function install(file: string): Promise<void> {
    card().showWork('正在打开安装包…')
    if (!window.api.installDownloadedUpdate) {
      log('[Update] installDownloadedUpdate API 不可用')
      await window.api.openExternal(offer.downloadUrl)
      return
    }
    try {
      const result = await window.api.installDownloadedUpdate({ filePath: file })
      if (result?.success) {
        card().showWork(isMac() ? '正在安装并重启…' : '正在打开安装包…')
        return closeSoon()
      }
      log(`[Update] 打开安装包失败: ${result?.error}`)
      await downloadAgain('安装包已失效，正在重新下载…')
    } catch (error) {
      log(`[Update] 安装异常: ${(error as Error).message}`)
      await downloadAgain('安装包异常，正在重新下载…')
    }
  }

  return () => {
    // It may have come since the card was drawn.
    const file = records.packageOf(offer.latestVersion)
    return file ? install(file) : download()
  }
}
