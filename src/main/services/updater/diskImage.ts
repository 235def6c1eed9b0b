/*
 * Mounts a disk image, passes the path of the application in it to a callback and unmounts the
 * image afterwards, whether the callback succeeds or not. The path is valid only while the
 * callback runs.
 */
import path from 'node:path'
import { hostLog } from '../log/hostLog'
import type { SystemTools } from './systemTools'

/** Mounts the image where no file browser shows it, and hands over the application inside. */
export async function withAppOfImage<T>(
  { run, list }: SystemTools,
  image: string,
  use: (app: string) => Promise<T>,
): Promise<T> {
  const mountPoint = `/Volumes/.corvale-update-${process.pid}-${Date.now()}`
  const flags = ['-nobrowse', '-noverify', '-noautoopen', '-mountpoint', mountPoint]
  await run('hdiutil', ['attach', image, ...flags])
  try {
    const app = (await list(mountPoint)).find((name) => name.endsWith('.app'))
    if (!app) throw new Error('安装包中未找到 .app 应用')
    // The await holds back the detach until the callback is done with the files.
    return await use(path.join(mountPoint, app))
  } finally {
    // A failed detach is only logged, so it neither hides an earlier error nor spoils a finished
    // installation.
    await run('hdiutil', ['detach', mountPoint, '-force']).catch((error: Error) =>
      hostLog.error('[Update] 卸载 DMG 失败（可忽略）:', error.message),
    )
  }
}
