import { existsSync } from 'node:fs'
import path from 'node:path'
import { isBelow } from '../../../files/isWithin'
import type { DownloadRequest } from '../../../shared/hostServices'
import type { UpdateDownloadResult, UpdateInstallResult } from '../../../shared/update'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { answering } from './answering'
import { checkUpdate } from './checkUpdate'
import { downloadPackage, validateDownload } from './downloadPackage'
import { installPackage } from './installPackage'
import { silentDownloadUpdate } from './silentDownload'
import { systemTools } from './systemTools'

const downloadUpdate = (request: DownloadRequest): Promise<UpdateDownloadResult> =>
  answering('下载更新', async () => {
    const target = validateDownload(request)
    hostLog.info(`[Update] 开始下载: ${request.url} → ${target}`)
    await downloadPackage(request.url, target, 'foreground')
    await installPackage(target, systemTools)
    return { success: true as const, path: target }
  })

/** The page names the file, so it must be one of those that were downloaded here. */
function locatePackage(filePath: string | undefined): string {
  if (!filePath) throw new Error('文件路径为空')
  const file = path.resolve(filePath)
  if (!isBelow(path.resolve(getShell().paths.temp), file)) throw new Error('安装包路径不合法')
  if (!existsSync(file)) throw new Error('安装包文件不存在')
  return file
}

const installDownloadedUpdate = (request?: { filePath?: string }): Promise<UpdateInstallResult> =>
  answering('打开安装包', async () => {
    const file = locatePackage(request?.filePath)
    hostLog.info('[Update] 打开已下载的安装包:', file)
    await installPackage(file, systemTools)
    return { success: true as const }
  })

export const updaterService = {
  checkUpdate,
  downloadUpdate,
  silentDownloadUpdate,
  installDownloadedUpdate,
}
