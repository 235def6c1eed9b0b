/*
 * Checks the installation of a package on each platform without touching the real system. The
 * system tools are replaced by a recorder that can let one command fail, while the folders are
 * real ones below the fake shell's home. Thus the tests see both the order of the commands and
 * what is left on disk. The fake shell records what was opened, relaunched or quit.
 */
import { cpSync, mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, it, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeShell } from '../../../shell/fake'
import { installPackage } from './installPackage'
import type { SystemTools } from './systemTools'

/**
 * The team identifier has to reappear in the requirement that codesign --verify gets for the new
 * application.
 */
const SIGNED = 'Identifier=x\nTeamIdentifier=ABCDE12345\n'

let fake: FakeShell
/** Where the running application lies, beside others. */
let applications: string
let bundle: string
/** What the image holds. */
let newApp: string

function writeApp(folder: string, files: Record<string, string>): void {
  mkdirSync(folder, { recursive: true })
  for (const [name, text] of Object.entries(files)) writeFileSync(path.join(folder, name), text)
}

const readApp = (folder: string) =>
  Object.fromEntries(
    readdirSync(folder).map((name) => [name, readFileSync(path.join(folder, name), 'utf8')]),
  )

/**
 * Each version has a file the other lacks, so a mixture of both would be noticed.
 */
const OLD = { program: 'old', dropped: 'old' }
const NEW = { program: 'new', added: 'new' }

/**
 * Called again by tests that need an unpackaged application; it then replaces the shell and the
 * folders from beforeEach.
 */
function start(isPackaged: boolean) {
  fake = createFakeShell({ isPackaged })
  installShell(fake.shell)
  applications = path.join(fake.shell.paths.home, 'Applications')
  bundle = path.join(applications, 'Ours.app')
  newApp = path.join(fake.shell.paths.home, 'image/New.app')
  writeApp(bundle, OLD)
  writeApp(newApp, NEW)
}
beforeEach(() => start(true))

/** The system's tools; a command that `fails` names ends with an error, and its work half done. */
function createTools(platform: NodeJS.Platform, fails = '', list = ['.bg', 'New.app']) {
  const commands: string[] = []
  const tools: SystemTools = {
    platform,
    executable: `${bundle}/Contents/MacOS/node`,
    // The default list puts .bg before New.app, so the first entry is not the right one.
    list: async () => list,
    async run(command, args, env) {
      // The environment's values are added to the line, so a path handed over that way is visible
      // too.
      const line = [command, ...args, ...Object.values(env ?? {})].join(' ')
      // The mount point holds the process id and the time, which differ with each run, so it is
      // replaced by a fixed word.
      commands.push(line.replace(/\/Volumes\/\S*update-\d+-\d+/g, 'IMAGE'))
      // Compared with the start of the line, which lets "codesign -d" fail without touching
      // "codesign --verify".
      const isBroken = fails !== '' && line.startsWith(fails)
      if (command === 'ditto') {
        const target = args[1]!
        // A broken copy leaves one new file and lacks the other, as an interrupted ditto might.
        if (isBroken) writeApp(target, { program: 'new' })
        else cpSync(newApp, target, { recursive: true })
        // The copy succeeds but is gone before the swap, so the failure hits the step after ditto.
        if (fails === 'swap') rmSync(target, { recursive: true })
      }
      if (isBroken) throw new Error(`${fails} failed`)
      return SIGNED
    },
  }
  return { tools, commands }
}

const asked = () => fake.calls.map(([name]) => name)

it('on macOS replaces the running application by one of the same publisher and restarts', async () => {
  const { tools, commands } = createTools('darwin')
  // The fake's exit throws "exit 0", which is why a successful installation ends as a rejection
  // here.
  await expect(installPackage('/tmp/a.dmg', tools)).rejects.toThrow('exit 0')
  // The order is the point: the publisher of the running application is read first, the new one is
  // verified against it, and only then is it copied. The copy goes into the folder of the running
  // application, and the image is detached before the restart.
  expect(commands).toEqual([
    'hdiutil attach /tmp/a.dmg -nobrowse -noverify -noautoopen -mountpoint IMAGE',
    `codesign -d --verbose=2 ${bundle}`,
    'codesign --verify --deep --strict -R=anchor apple generic and certificate leaf[subject.OU] = "ABCDE12345" IMAGE/New.app',
    expect.stringMatching(`^ditto IMAGE/New.app ${applications}/`),
    'hdiutil detach IMAGE -force',
  ])
  expect(asked()).toEqual(['relaunch'])
})

// Up to the swap a failure must leave the old files. A failing detach comes after it and is only
// logged, so the new ones are in place. No command starts with "nothing", so that row is the run
// without failure.
it.each([
  ['hdiutil attach', OLD],
  ['codesign -d', OLD],
  ['codesign --verify', OLD],
  ['ditto', OLD],
  ['swap', OLD],
  ['hdiutil detach', NEW],
  ['nothing', NEW],
])('leaves a whole application on macOS when %s fails', async (fails, files) => {
  // Some rows reject and others do not; only the state on disk matters here.
  await installPackage('/tmp/a.dmg', createTools('darwin', fails).tools).catch(() => {})
  // No staging folder may stay beside the application.
  expect(readdirSync(applications)).toEqual(['Ours.app'])
  expect(readApp(bundle)).toEqual(files)
})

// On Linux no command has to fail: the package is refused there because its publisher cannot be
// told.
it.each<[what: string, platform: NodeJS.Platform, fails: string, list?: string[]]>([
  ['an application of another publisher', 'darwin', 'codesign --verify'],
  ['any application, when the running one has no publisher', 'darwin', 'codesign -d'],
  ['an image without an application', 'darwin', '', ['readme.txt']],
  ['an installer of another publisher', 'win32', 'powershell'],
  ['a package whose publisher nobody can tell', 'linux', ''],
])('neither installs nor opens %s', async (_, platform, fails, list) => {
  const { tools, commands } = createTools(platform, fails, list)
  await expect(installPackage('/tmp/a', tools)).rejects.toThrow(/签名无效|未找到 .app/)
  expect(commands.filter((line) => line.startsWith('ditto'))).toEqual([])
  // On macOS the image must be mounted before the application in it can be checked, so attaching
  // alone is allowed.
  expect(commands.some((line) => line.includes('attach'))).toBe(platform === 'darwin')
  expect(fake.calls).toEqual([])
})

it.each([
  ['the copy fails', true, 'ditto'],
  ['it runs out of its build folder', false, ''],
])(
  'lets the user install by hand on macOS when %s, and gets out of the way',
  async (_, isPackaged, fails) => {
    // The fake clock has to be in place before the installation sets its timer for quitting.
    vi.useFakeTimers()
    start(isPackaged)
    await installPackage('/tmp/a.dmg', createTools('darwin', fails).tools)
    // At this point the package is open but the application still runs; it quits only after the
    // 1.5 seconds.
    expect(asked()).toEqual(['openPath'])
    vi.advanceTimersByTime(1_500)
    vi.useRealTimers()
    expect(asked()).toEqual(['openPath', 'quit'])
  },
)

it('opens a checked installer on Windows, and tells when the system could not', async () => {
  const { tools, commands } = createTools('win32')
  await installPackage('C:\\Temp\\a b.exe', tools)
  // The first command must concern the installer itself, which shows that it is checked before it
  // is opened.
  expect(commands[0]).toContain('C:\\Temp\\a b.exe')
  expect(fake.calls).toEqual([['openPath', 'C:\\Temp\\a b.exe']])
  // openPath reports a failure as text and does not throw, so the text has to be turned into an
  // error.
  fake.shell.opener.openPath = async () => 'no handler'
  await expect(installPackage('a.exe', tools)).rejects.toThrow('打开安装包失败: no handler')
})
