// `npm run dev`: like `npm start`, but a change in the page shows in the running window at once, and
// one anywhere else builds anew and starts the program again.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import path from 'node:path'
import { ensureBrowser } from './lib/browser.mjs'
import { ensurePackages } from './lib/packages.mjs'
import { ROOT } from './lib/root.mjs'
import { startServices, trustServices } from './lib/services.mjs'

const DEBOUNCE_MS = 200
/** The development server sends these to the window itself, but for its plain scripts. */
const OF_THE_PAGE = /^renderer[\\/](?!classic|splash)/

async function startPageServer() {
  const { createServer } = await import('vite')
  const server = await createServer({ configFile: path.join(ROOT, 'vite.config.ts') })
  await server.listen()
  return server
}

/** Ends with the program's own end, but not when it only makes room for the next one. */
function createProgram(env, onEnd) {
  let running
  function start() {
    const program = spawn(
      process.execPath,
      [path.join(ROOT, 'dist/main.js'), '--dev', ...process.argv.slice(2)],
      { cwd: ROOT, stdio: 'inherit', env: { ...process.env, ...trustServices(), ...env } },
    )
    running = program
    program.on('exit', () => program === running && onEnd())
  }
  return {
    start,
    stop: () => running.kill(),
    restart() {
      const before = running
      running = undefined
      before.on('exit', start)
      before.kill()
    },
  }
}

async function main() {
  ensurePackages()
  ensureBrowser()
  const { buildAll } = await import('./build.mjs')
  const build = () => buildAll({ except: ['page'] })
  await build()
  const services = await startServices()
  const pages = await startPageServer()
  const [address] = pages.resolvedUrls.local
  const program = createProgram({ QUENLOFT_PAGE_URL: `${address}index.html` }, () => {
    services?.kill()
    process.exit()
  })
  program.start()
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, program.stop)

  let timer
  watch(path.join(ROOT, 'src'), { recursive: true }, (_, file) => {
    if (!file || OF_THE_PAGE.test(file)) return
    clearTimeout(timer)
    timer = setTimeout(async () => {
      try {
        const built = await build()
        if (built.length > 0) program.restart()
      } catch (error) {
        console.error(error.message)
      }
    }, DEBOUNCE_MS)
  })
}

main().catch((error) => {
  console.error(error.message)
  process.exitCode = 1
})
