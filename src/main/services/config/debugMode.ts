import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { getShell } from '../../../shell'
import { hostLog, setLogThreshold } from '../log/hostLog'
import { isDevMode } from './devMode'

let debugMode: boolean | undefined

const file = () => path.join(getShell().paths.userData, '.debug-mode')

function readDebugMode(): boolean {
  if (isDevMode()) return true
  try {
    return readFileSync(file(), 'utf8').trim() === '1'
  } catch {
    return false
  }
}

export const isDebugMode = () => (debugMode ??= readDebugMode())

export function setDebugMode(enabled: boolean): void {
  debugMode = Boolean(enabled)
  const threshold = debugMode ? 'debug' : 'info'
  setLogThreshold('file', threshold)
  try {
    writeWhole(file(), debugMode ? '1' : '0')
  } catch {
    // Holds for this run all the same.
  }
  hostLog.info(`[DevCenter] 调试模式${debugMode ? '已开启' : '已关闭'}，日志级别: ${threshold}`)
}
