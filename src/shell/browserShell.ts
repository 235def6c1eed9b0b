import { spawn } from 'node:child_process'
import path from 'node:path'
import { describeStartFailure } from '../shared/errors/startFailure'
import { createChannelHub } from './channels/channelHub'
import { createEmitter } from './emitter'
import { readHarnessOptions } from './launch/harness'
import { createAddresses } from './schemes/addresses'
import { createSchemeRegistry } from './schemes/schemeRegistry'
import { createClipboard } from './system/clipboard'
import { createDialogs } from './system/dialogs'
import { createInstanceLock } from './system/instanceLock'
import { createOpener } from './system/opener'
import { isPackagedBuild, packageVersion, resolvePaths } from './system/paths'
import { systemCommands } from './system/run'
import { createScreen } from './system/screen'
import { createSecrets } from './system/secrets'
import type { AppEvents, HeaderRules, Rectangle, Shell } from './types'
import { createWindowManager } from './windows/windowManager'

const VERSION = '1.0.0'
/** Late enough not to slow the start down. */
const SCREEN_REFRESH_MS = 2_000

interface BrowserShellOptions {
  /** The application's root, the folder above the host program's own. */
  appRoot: string
}

/** A desktop shell over the Chromium-family browser that the machine already has. */
export function createBrowserShell({ appRoot }: BrowserShellOptions): Shell {
  const { platform } = process
  const harness = readHarnessOptions()
  const paths = resolvePaths(appRoot, harness.userDataDir)
  const isPackaged = isPackagedBuild(appRoot)
  const events = createEmitter<AppEvents>()
  const switches = new Map<string, string | undefined>()
  const addresses = createAddresses(appRoot)
  const schemes = createSchemeRegistry(appRoot, addresses)
  const hub = createChannelHub()
  const headerRules: HeaderRules[] = []
  const commands = systemCommands
  const instanceLock = createInstanceLock(paths.userData)
  let isQuitting = false
  const screen = createScreen(path.join(paths.userData, 'screen.json'), platform, commands)

  // What the host does before its first window is synchronous; the shell is ready when that has run.
  const ready = new Promise<void>((resolve) =>
    setImmediate(() => {
      resolve()
      setTimeout(() => void screen.refresh().catch(() => {}), SCREEN_REFRESH_MS).unref()
    }),
  )

  const windows = createWindowManager(
    { profile: path.join(paths.userData, 'browser'), harness, switches },
    {
      addresses,
      schemes,
      hub,
      headerRules,
      acceptsCertificate: (details) => events.emit('certificate-error', details).includes(true),
    },
    {
      pageCreated: (page) => void events.emit('page-created', page),
      allClosed: () => void (isQuitting || events.emit('window-all-closed')),
      browserGone: (code) =>
        void events.emit('child-process-gone', {
          type: 'browser',
          reason: 'crashed',
          exitCode: code ?? -1,
        }),
      workArea,
      asked: () =>
        void (platform === 'darwin' && events.emit('activate', windows.all().length > 0)),
      failed(error) {
        process.exitCode = 1
        // The console of an installed build is its log; the dialog tells the terminal itself.
        if (isPackaged) console.error(`Window: ${error.message}`)
        dialogs.error('CRV', describeStartFailure(error))
      },
    },
  )
  const dialogs = createDialogs(platform, commands)

  function workArea(): Rectangle | undefined {
    try {
      return screen.primaryWorkArea()
    } catch {
      return undefined
    }
  }

  async function quit(): Promise<void> {
    if (events.emit('before-quit').includes(false)) {
      // What is still to be done takes its time, and the user may start the program again meanwhile.
      if (windows.all().length === 0) instanceLock.release()
      return
    }
    isQuitting = true
    await windows.closeBrowser()
    process.exit(process.exitCode ?? 0)
  }

  return {
    isPackaged,
    paths,
    version: VERSION,
    get appVersion() {
      return packageVersion(appRoot)
    },
    app: {
      setName: () => {},
      setAboutName: () => {},
      setDockIcon: () => {},
      appendSwitch: (name, value) => void switches.set(name, value),
      requestInstanceLock: () => instanceLock.request(() => void events.emit('second-instance')),
      whenReady: () => ready,
      on: events.on,
      quit: () => void quit(),
      exit(status) {
        // Ends the browser too: it goes when its pipe closes.
        process.exit(status)
      },
      relaunch: () =>
        process.on('exit', () => {
          const [program, ...args] = [
            process.execPath,
            ...process.execArgv,
            ...process.argv.slice(1),
          ]
          spawn(program, args, { detached: true, stdio: 'ignore' }).unref()
        }),
    },
    windows,
    channels: hub.channels,
    schemes: {
      registerPrivileged: addresses.register,
      handle: schemes.handle,
      allowScripts: schemes.allowScripts,
      allowImages: schemes.allowImages,
      takePagesFrom: addresses.takePagesFrom,
    },
    network: { addHeaderRules: (rules) => void headerRules.push(rules) },
    dialogs,
    opener: createOpener(platform, commands),
    clipboard: createClipboard(platform, commands),
    secrets: createSecrets(paths.userData, platform, commands),
    screen,
    // The windows have no menu bar; the browser brings the standard editing keys.
    setMenu: () => {},
  }
}
