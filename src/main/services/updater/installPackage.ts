import { replaceFolder } from '../../../files/replaceFolder'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { reportBusiness } from '../report'
import { withAppOfImage } from './diskImage'
import { requireSamePublisher, runningBundle } from './publisher'
import type { SystemTools } from './systemTools'

const QUIT_DELAY_MS = 1_500

/** The user drags the new application over the old one, which must not run then. */
function quitSoon(): void {
  hostLog.info('[Update] macOS 安装窗口已打开，1.5s 后自动退出当前应用以便用户完成拖动安装')
  const { app } = getShell()
  setTimeout(() => {
    try {
      app.quit()
    } catch (error) {
      hostLog.error('[Update] 退出应用失败:', (error as Error).message)
      app.exit(0)
    }
  }, QUIT_DELAY_MS)
}

async function openPackage(file: string, { platform }: SystemTools): Promise<void> {
  const error = await getShell().opener.openPath(file)
  if (error) throw new Error(`打开安装包失败: ${error}`)
  if (platform === 'darwin') quitSoon()
}

/** Copies beside the running application and then swaps. False when the user has to install by hand. */
async function replaceBundle(tools: SystemTools, app: string): Promise<boolean> {
  if (!getShell().isPackaged) return false
  const target = runningBundle(tools)
  hostLog.info(`[Update] 开始覆盖安装: ${app} → ${target}`)
  try {
    await replaceFolder(target, async (staging) => {
      await tools.run('ditto', [app, staging])
    })
  } catch (error) {
    const { message } = error as Error
    hostLog.error('[Update] macOS 自动安装失败，回退手动打开安装包:', message)
    return false
  }
  hostLog.info('[Update] macOS 应用已覆盖安装完成:', target)
  return true
}

function restart(): void {
  reportBusiness({ name: 'update_install_launch', mode: 'auto' })
  hostLog.info('[Update] 更新已安装，即将重启应用')
  const { app } = getShell()
  app.relaunch()
  app.exit(0)
}

/** Nothing is copied or opened before its publisher is known. */
async function install(file: string, tools: SystemTools): Promise<void> {
  if (tools.platform === 'darwin') {
    const isReplaced = await withAppOfImage(tools, file, async (app) => {
      await requireSamePublisher(tools, app)
      return replaceBundle(tools, app)
    })
    if (isReplaced) return restart()
  } else await requireSamePublisher(tools, file)
  await openPackage(file, tools)
}

let running: Promise<void> | undefined

/** One at a time: a page that is loaded anew meanwhile offers the same package again. */
export function installPackage(file: string, tools: SystemTools): Promise<void> {
  running ??= install(file, tools).finally(() => (running = undefined))
  return running
}
