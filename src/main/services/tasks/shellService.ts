/*
 * Opens links and folders and reveals files through the installed shell, turning failures into a
 * ShellResult with an error text. To reveal a file, locate tries the task's local workspace first,
 * then takes an absolute path as it stands, and last resolves the path against the task's indexed
 * folder. Links are checked by protocol before the opener sees them, and a task folder is checked
 * before it is created.
 */
import { existsSync, mkdirSync, statSync } from 'node:fs'
import path from 'node:path'
import { isBelow } from '../../../files/isWithin'
import type { ShellResult } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { homeFolders } from '../home/homeFolders'
import { hostLog } from '../log/hostLog'
import { tellNotOpened } from '../system/tellNotOpened'
import { resolveLocalTaskPath } from './taskFiles'
import { getTaskDirPath } from './taskIndex'

const OPEN_EXTERNAL_PROTOCOLS = ['http:', 'https:', 'mailto:', 'tel:']

const failure = (error: string): ShellResult => ({ success: false, error })

function reveal(file: string): ShellResult {
  if (!existsSync(file)) return failure('文件不存在')
  getShell().opener.showItemInFolder(file)
  return { success: true }
}

function locate(taskId: string, filePath: string): ShellResult {
  const local = resolveLocalTaskPath(taskId, filePath)
  if (local) {
    hostLog.info('[Shell] 定位本地任务产物:', local)
    return reveal(local)
  }
  if (path.isAbsolute(filePath)) return reveal(path.normalize(filePath))
  // Asking for the path gives a task without a folder name a new one in the index, so this comes
  // after the lookups that don't need it.
  const root = getTaskDirPath(taskId)
  // Resolving removes the .. parts before the checks: with the root /h/tasks/x, ../../a becomes
  // /h/a, which is not below the root.
  const target = path.resolve(root, filePath)
  if (isBelow(homeFolders.plans(), target)) return reveal(target)
  return target === root || isBelow(root, target) ? reveal(target) : failure('非法路径')
}

export const shellService = {
  checkPathExists: async (filePath: string): Promise<boolean> => existsSync(filePath),

  async checkFileExists(filePath: string): Promise<boolean> {
    try {
      // statSync throws for a missing path, which counts as false, just as a folder does.
      return statSync(filePath).isFile()
    } catch {
      return false
    }
  },

  async openExternal(url: string): Promise<ShellResult> {
    if (!URL.canParse(url)) return failure('非法的链接')
    const { protocol } = new URL(url)
    if (!OPEN_EXTERNAL_PROTOCOLS.includes(protocol)) {
      hostLog.error('[Shell] 拒绝打开非白名单协议链接:', protocol, url)
      return failure(`不支持的协议: ${protocol}`)
    }
    try {
      await getShell().opener.openExternal(url)
      return { success: true }
    } catch (error) {
      const { message } = error as Error
      hostLog.error('[Shell] 打开外部链接失败:', message)
      tellNotOpened(url)
      return failure(message)
    }
  },

  async showItemInFolder(taskId: string, filePath: string): Promise<ShellResult> {
    try {
      return locate(taskId, filePath)
    } catch (error) {
      return failure((error as Error).message)
    }
  },

  async openTaskFolder(taskId: string): Promise<ShellResult> {
    if (!taskId) return failure('缺少 taskId')
    try {
      const folder = path.resolve(getTaskDirPath(taskId))
      // The name comes from the index file, so it is checked before mkdirSync can create anything
      // outside the tasks folder.
      if (!isBelow(homeFolders.tasks(), folder)) return failure('非法路径')
      mkdirSync(folder, { recursive: true })
      const error = await getShell().opener.openPath(folder)
      return error ? failure(error) : { success: true, path: folder }
    } catch (error) {
      return failure((error as Error).message)
    }
  },
}
