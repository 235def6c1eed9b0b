// A host program that pushes to its page at a calm pace; the page answers with the delays.
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { installShell } from '../../src/shell'
import { createBrowserShell } from '../../src/shell/browserShell'
import { installLargeSkill } from './installLargeSkill'

const PUSHES = 1_000
const PAUSE_MS = 2

const appRoot = process.env.FIXTURE_ROOT!
const shell = createBrowserShell({ appRoot })
const { app, channels, windows } = shell
installShell(shell)
const now = () => performance.timeOrigin + performance.now()

channels.handle('ready', async ({ window }) => {
  let isDone = false
  const { BUSY_FOLDER: busy } = process.env
  const work = busy ? installLargeSkill(busy, () => isDone) : undefined
  for (let count = 0; count < PUSHES; count++) {
    window!.page.send('push', now())
    await wait(PAUSE_MS)
  }
  isDone = true
  await work
  window!.page.send('done')
})
channels.handle('delays', (_event, delays: number[]) => {
  console.log(JSON.stringify({ delays }))
  app.quit()
})
void app.whenReady().then(async () => {
  const bridge = path.join(appRoot, 'bridge.js')
  const window = windows.create({ title: 'Push', width: 800, height: 600, bridge })
  window.on('ready-to-show', () => window.show())
  await window.loadFile(path.join(appRoot, 'out/push.html'))
})
