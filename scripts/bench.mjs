// `npm run bench`: how quick the program is on this machine, beside what it should be.
import path from 'node:path'
import { ensureBrowser } from './lib/browser.mjs'
import { ensurePackages } from './lib/packages.mjs'
import { ROOT } from './lib/root.mjs'

async function main() {
  ensurePackages()
  ensureBrowser()
  const { buildAll } = await import('./build.mjs')
  await buildAll()
  const { runnerImport } = await import('vite')
  const options = { root: ROOT, configFile: false, logLevel: 'warn' }
  const { module } = await runnerImport(path.join(ROOT, 'tests/bench/main.ts'), options)
  await module.runBenchmarks()
}

main().then(
  () => process.exit(),
  (error) => {
    console.error(error)
    process.exit(1)
  },
)
