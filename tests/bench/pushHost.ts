// A host program that pushes to its page at a calm pace; the page answers with the delays.
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createBrowserShell } from '../../src/shell/browserShell'

const PUSHES = 1_000
const PAUSE_MS = 2

const appRoot = process.env.FIXTURE_ROOT!
const { app, channels, windows } = createBrowserShell({ appRoot })
const now = () => performance.timeOrigin + performance.now()

channels.handle('ready', async ({ window }) => {
  for (let count = 0; count < PUSHES; count++) {
    window!.page.send('push', now())
    await wait(PAUSE_MS)
  }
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
