/*
 * Fetches an update package into the temp folder and tells the page about the progress. The
 * address and name are checked by validateDownload, which also yields the target path that
 * downloadPackage expects. The bytes run through a counter into a partial file beside the target,
 * which is renamed at the end or removed on failure.
 */
import { createWriteStream } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import type { DownloadRequest } from '../../../shared/hostServices'
import type { DownloadProgress } from '../../../shared/update'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { sendToWindow } from '../ipc/push'
import { reportBusiness } from '../report'
import { getUpdaterConfig } from './config'
import { reservePartial } from './partialFile'

/**
 * Ten minutes for the whole transfer, as the signal also aborts the reading of the body.
 */
const DOWNLOAD_LIMIT_MS = 600_000

const MODES = {
  foreground: { channel: 'app:downloadProgress', title: '下载' },
  silent: { channel: 'app:silentDownloadProgress', title: '静默下载' },
} as const

/** Where the package goes; the page's name must not lead out of the folder. */
export function validateDownload({ url, filename }: DownloadRequest): string {
  if (!String(url).startsWith('https://')) throw new Error('下载链接必须为 HTTPS')
  // A name with a folder, such as a/b, differs from its base name b. The name .. equals its own
  // base name, so it needs the separate test.
  if (!filename || filename !== path.basename(filename) || filename.includes('..'))
    throw new Error('文件名不合法')
  return path.join(getShell().paths.temp, filename)
}

function countBytes(total: number, tell: (progress: DownloadProgress) => void) {
  let received = 0
  const meter = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      received += chunk.length
      // After 3 of 7 bytes this tells 43 percent; without a known total it tells -1, which also
      // avoids a division by zero.
      tell({ percent: total ? Math.round((received / total) * 100) : -1, received, total })
      done(null, chunk)
    },
  })
  return { meter, received: () => received }
}

/** The file appears under its name only when it is complete. */
export async function downloadPackage(
  url: string,
  target: string,
  mode: keyof typeof MODES,
): Promise<void> {
  const { channel, title } = MODES[mode]
  const response = await fetch(url, { signal: AbortSignal.timeout(DOWNLOAD_LIMIT_MS) })
  if (!response.ok) throw new Error(`下载失败 (HTTP ${response.status})`)
  if (!response.body) throw new Error('无法读取下载流')

  // A missing or unreadable header gives 0, which stands for unknown.
  const total = Number(response.headers.get('content-length')) || 0
  const { meter, received } = countBytes(total, (progress) =>
    sendToWindow(getUpdaterConfig().getMainWindow(), channel, progress),
  )
  const partial = await reservePartial(path.dirname(target))
  try {
    const body = Readable.fromWeb(response.body as ReadableStream)
    // The flag wx makes the opening fail if the name already exists, so no existing file is
    // written into.
    await pipeline(body, meter, createWriteStream(partial, { flags: 'wx' }))
    // Both names lie in the same folder, so this is a plain rename and not a second copy.
    await rename(partial, target)
  } catch (error) {
    await rm(partial, { force: true })
    throw error
  }
  hostLog.info(`[Update] ${title}完成: ${target} (${received()} bytes)`)
  reportBusiness({ name: 'update_download_done', mode, bytes: received() })
}
