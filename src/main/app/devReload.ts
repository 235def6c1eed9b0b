import { createHash } from 'node:crypto'
import { readFileSync, watch } from 'node:fs'
import { getShell } from '../../shell'
import { hostLog } from '../services/log/hostLog'

const DEBOUNCE_MS = 300

const digestOf = (file: string): string | undefined => {
  try {
    return createHash('sha256').update(readFileSync(file)).digest('hex')
  } catch {
    return undefined
  }
}

/** In development the program starts anew when it was built anew. */
export function reloadOnChange(programFile: string): void {
  let last = digestOf(programFile)
  let timer: NodeJS.Timeout | undefined
  const reload = () => {
    const digest = digestOf(programFile)
    if (!digest || digest === last) return
    last = digest
    hostLog.info('[DevReload] 程序文件已变化，重新启动')
    const { app, windows } = getShell()
    for (const window of windows.all()) window.destroy()
    app.relaunch()
    app.exit(0)
  }
  try {
    watch(programFile, () => {
      clearTimeout(timer)
      timer = setTimeout(reload, DEBOUNCE_MS)
    }).unref()
  } catch {
    // Without a watch the developer restarts by hand.
  }
}
