import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { homeFolders } from './homeFolders'

/** Runs a step of the copy; a failure is logged and leaves the rest alone. */
function attempt<T>(what: string, step: () => T): T | undefined {
  try {
    return step()
  } catch (error) {
    hostLog.error(`[InitFiles] ${what}: ${(error as Error).message}`)
    return undefined
  }
}

/** Copies the shipped files into the agent home; what the user has there stays as it is. */
export function ensureInitFilesCopied(): void {
  const { isPackaged, paths } = getShell()
  const source = path.join(isPackaged ? paths.resources : paths.app, 'init_files')
  const target = homeFolders.appData()
  if (!existsSync(source)) return hostLog.info(`[InitFiles] 源目录不存在，跳过初始化: ${source}`)
  if (!attempt('创建目标目录失败', () => mkdirSync(target, { recursive: true }) ?? target)) return

  const counts = { copied: 0, skipped: 0 }
  const visit = (from: string, to: string): void => {
    const status = attempt(`读取源 stat 失败 ${from}`, () => statSync(from))
    if (status?.isDirectory()) {
      if (!attempt(`创建目录失败 ${to}`, () => mkdirSync(to, { recursive: true }) ?? to)) return
      for (const name of attempt(`读取目录失败 ${from}`, () => readdirSync(from)) ?? [])
        visit(path.join(from, name), path.join(to, name))
    } else if (status) {
      if (existsSync(to)) counts.skipped++
      else
        attempt(`拷贝文件失败 ${from} → ${to}`, () => {
          // Half a file would count as the user's own at the next start.
          const partial = `${to}.part`
          copyFileSync(from, partial)
          renameSync(partial, to)
          counts.copied++
        })
    }
  }
  visit(source, target)
  const result = `source=${source} target=${target} copied=${counts.copied} skipped=${counts.skipped}`
  hostLog.info(`[InitFiles] 初始化完成 ${result}`)
}
