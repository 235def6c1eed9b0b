/*
 * Prepares packages, browser and build, in that order, before it runs a test module.
 */
import path from 'node:path'
import { ensureBrowser } from './browser.mjs'
import { ensurePackages } from './packages.mjs'
import { ROOT } from './root.mjs'

/** Runs a TypeScript module of `tests/` over the built program: its function `run`. */
export async function runTestProgram(file, ...args) {
  ensurePackages()
  ensureBrowser()
  // Imported only now, as a static import would be resolved before the packages are installed.
  const { buildAll } = await import('../build.mjs')
  await buildAll()
  const { runnerImport } = await import('vite')
  const options = { root: ROOT, configFile: false, logLevel: 'warn' }
  const { module } = await runnerImport(path.join(ROOT, 'tests', file), options)
  await module.run(...args)
}

/**
 * Exits explicitly, so that open handles can't keep the process alive.
 */
export const endWith = (work) =>
  work.then(
    () => process.exit(),
    (error) => {
      console.error(error)
      process.exit(1)
    },
  )
