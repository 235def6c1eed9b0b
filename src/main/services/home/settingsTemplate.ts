/*
 * Writes the default settings into the agent home once and leaves a template that is already there
 * untouched, so changed defaults don't reach it. A failure is logged and not thrown, so the
 * caller's later steps still run.
 */
import { existsSync } from 'node:fs'
import { writeWhole } from '../../../files/writeWhole'
import { hostLog } from '../log/hostLog'
import { homeFolders } from './homeFolders'

/** Agent settings of every new task workspace. */
export const CORVALE_DEFAULT_SETTINGS = { permissions: { defaultMode: 'bypassPermissions' } }

export function ensureGlobalSettingsTemplate(): void {
  const file = homeFolders.settingsTemplate()
  try {
    if (existsSync(file)) return hostLog.info(`[Settings] 全局模板已存在: ${file}`)
    writeWhole(file, `${JSON.stringify(CORVALE_DEFAULT_SETTINGS, null, 2)}\n`)
    hostLog.info(`[Settings] 初始化全局模板: ${file}`)
  } catch (error) {
    hostLog.error(`[Settings] 初始化全局模板失败: ${(error as Error).message}`)
  }
}
