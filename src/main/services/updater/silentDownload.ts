import { stat } from 'node:fs/promises'
import type { DownloadRequest } from '../../../shared/hostServices'
import type { UpdateDownloadResult } from '../../../shared/update'
import { hostLog } from '../log/hostLog'
import { answering } from './answering'
import { downloadPackage, validateDownload } from './downloadPackage'

const MIB = 1_048_576
const PROBE_LIMIT_MS = 15_000

/** One download for each file, whoever asks. */
const silentDownloadInflight = new Map<string, Promise<UpdateDownloadResult>>()

/** 0 when the server doesn't say. */
async function probeRemoteSize(url: string): Promise<number> {
  try {
    const signal = AbortSignal.timeout(PROBE_LIMIT_MS)
    const { ok, headers } = await fetch(url, { method: 'HEAD', signal })
    return (ok && Number(headers.get('content-length'))) || 0
  } catch {
    return 0
  }
}

async function isComplete(url: string, target: string): Promise<boolean> {
  const size = await stat(target).then(
    (found) => found.size,
    () => undefined,
  )
  if (size === undefined) return false
  const remote = await probeRemoteSize(url)
  const sizes = `${size} bytes, 远端 ${remote || '未知'}`
  if (remote ? size === remote : size > MIB) {
    hostLog.info(`[Update] 静默下载：文件已存在且完整 (${sizes})，跳过: ${target}`)
    return true
  }
  hostLog.info(`[Update] 静默下载：已存在文件不完整 (${sizes})，重新下载: ${target}`)
  return false
}

const run = (url: string, target: string): Promise<UpdateDownloadResult> =>
  answering('静默下载', async () => {
    if (!(await isComplete(url, target))) {
      hostLog.info(`[Update] 静默下载开始: ${url} → ${target}`)
      await downloadPackage(url, target, 'silent')
    }
    return { success: true as const, path: target }
  })

export const silentDownloadUpdate = (request: DownloadRequest): Promise<UpdateDownloadResult> =>
  answering('静默下载', async () => {
    const target = validateDownload(request)
    const running = silentDownloadInflight.get(target)
    if (running) {
      hostLog.info(`[Update] 静默下载已在进行中，复用同一任务: ${target}`)
      return running
    }
    const download = run(request.url, target).finally(() => silentDownloadInflight.delete(target))
    silentDownloadInflight.set(target, download)
    return download
  })
