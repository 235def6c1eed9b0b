// `npm start`: installs what is missing, builds what changed, runs the services and the program.
import { spawn, spawnSync } from 'node:child_process'
import path from 'node:path'
import { ensureBrowser } from './lib/browser.mjs'
import { ensurePackages } from './lib/packages.mjs'
import { ROOT } from './lib/root.mjs'
import { startServices, trustServices } from './lib/services.mjs'

async function main() {
  ensurePackages()
  ensureBrowser()
  // In a process of its own: what it takes, this one would keep for as long as the program runs.
  const build = spawnSync(process.execPath, [path.join(ROOT, 'scripts/build.mjs')], {
    stdio: 'inherit',
  })
  if (build.status !== 0) {
    process.exitCode = 1
    return
  }

  const services = await startServices()
  const program = spawn(
    process.execPath,
    [path.join(ROOT, 'dist/main.js'), ...process.argv.slice(2)],
    {
      cwd: ROOT,
      stdio: 'inherit',
      env: { ...process.env, ...trustServices() },
    },
  )
  // The program ends in order by itself; this process only waits for it.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(signal, () => program.kill(signal))
  program.on('exit', (code, signal) => {
    services?.kill()
    process.exitCode = code ?? (signal ? 1 : 0)
  })
}

main().catch((error) => {
  console.error(error.message)
  process.exitCode = 1
})
