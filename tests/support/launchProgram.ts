import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import { certificateFile } from '../../services/market/certificate'
import { startServices } from '../../services/startServices'
import { browserAddress } from './browserAddress'
import { removeFolder } from './removeFolder'

const ROOT = path.resolve(import.meta.dirname, '../..')

export type Services = Awaited<ReturnType<typeof startServices>>

/** What a start of the program needs to know. */
export interface Machine {
  home: string
  services: Pick<Services, 'origin'>
}

export interface Workplace extends Machine {
  services: Services
  /** Lines that the services print, such as verification codes. */
  said: string[]
  dispose(): Promise<void>
}

/** A user's machine: a home folder, named as users are, and the services, which outlive a start. */
export async function createWorkplace(): Promise<Workplace> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-测试-'))
  const said: string[] = []
  const say = (line: string) => void said.push(line)
  const services = await startServices({ port: 0, dataDir: path.join(home, 'services'), say })
  return {
    home,
    services,
    said,
    async dispose() {
      await services.close()
      await removeFolder(home)
    },
  }
}

/** The application's root as a test wants it: the built program with another configuration. */
function configure({ home, services }: Machine, changes: object): string {
  const config = JSON.parse(readFileSync(path.join(ROOT, 'config.json'), 'utf8'))
  const file = path.join(home, 'config.json')
  const { origin } = services
  const own = {
    apiUrl: `${origin}/zobrin`,
    kelmUrl: origin,
    storageUrl: `${origin}/storage`,
    pelloryUrl: origin,
    skillMarketGuideUrl: `${origin}/market/guide`,
    yarrin: { ...config.yarrin, endpoint: `${origin}/tracklog` },
  }
  writeFileSync(file, JSON.stringify({ ...config, ...own, ...changes }))
  return file
}

export interface LaunchOptions {
  env?: NodeJS.ProcessEnv
  config?: object
  /** Takes model services on this machine, and keeps keys without a key store. */
  takesLocalModels?: boolean
  /** Off where time is measured: the browser would keep a copy of all that the page loads. */
  networkEnabled?: boolean
}

/** Starts the program without a screen and attaches to its main window. */
export async function launchProgram(workplace: Machine, options: LaunchOptions = {}) {
  const userData = path.join(workplace.home, 'user-data')
  mkdirSync(userData, { recursive: true })
  const address = browserAddress(path.join(userData, 'browser'))
  const child = spawn(
    process.execPath,
    [
      path.join(ROOT, 'dist', options.takesLocalModels ? 'test-host.js' : 'main.js'),
      '--headless',
      '--remote-debugging-port=0',
      `--user-data-dir=${userData}`,
    ],
    {
      env: {
        ...process.env,
        HOME: workplace.home,
        LANG: 'zh_CN.UTF-8',
        QUENLOFT_HARNESS: '1',
        NODE_EXTRA_CA_CERTS: certificateFile(path.join(workplace.home, 'services')),
        QUENLOFT_CONFIG: configure(workplace, options.config ?? {}),
        ...options.env,
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  )
  const output: string[] = []
  child.stdout.on('data', (chunk) => output.push(String(chunk)))
  child.stderr.on('data', (chunk) => output.push(String(chunk)))
  const exited = new Promise<number | null>((resolve) => child.on('exit', resolve))
  const hasSaidAll = new Promise((resolve) => child.on('close', resolve))

  async function attach() {
    for (let attempt = 0; attempt < 2400; attempt++) {
      if (child.exitCode !== null) {
        await hasSaidAll
        throw new Error(`The program ended: ${output.join('')}`)
      }
      try {
        const { networkEnabled } = options
        const browserWSEndpoint = address()
        return await puppeteer.connect({ browserWSEndpoint, defaultViewport: null, networkEnabled })
      } catch {
        await wait(50)
      }
    }
    throw new Error(`The browser did not answer: ${output.join('')}`)
  }

  const browser = await attach()
  const target = await browser.waitForTarget(
    (one) => one.type() === 'page' && /\/out\/renderer\/index\.html([?#]|$)/.test(one.url()),
    { timeout: 60_000 },
  )
  const page = (await target.page())!
  page.setDefaultTimeout(60_000)
  // A page that still writes has the browser ask before it leaves it. Nobody answers sooner.
  page.on('dialog', (dialog) =>
    wait(300)
      .then(() => dialog.accept())
      .catch(() => {}),
  )
  // An address that is entered earlier is lost.
  await page.waitForSelector('.main__content > *')

  return {
    page,
    browser,
    userData,
    processId: child.pid!,
    output: () => output.join(''),
    exited,
    /** Ends the program as a user would: by closing its window. */
    async quit(): Promise<number | null> {
      await page.close().catch(() => {})
      return exited
    },
    async kill(): Promise<void> {
      if (child.exitCode === null) child.kill('SIGTERM')
      await exited
    },
  }
}

export type Program = Awaited<ReturnType<typeof launchProgram>>
