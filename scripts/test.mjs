// `npm test`: types, lint, unit tests and the tests in the real window.
import { spawn } from 'node:child_process'
import path from 'node:path'
import { ensureBrowser } from './lib/browser.mjs'
import { ensurePackages } from './lib/packages.mjs'
import { ROOT } from './lib/root.mjs'

/** As it is now: a build of the page declares this whole process a production one. */
const env = { ...process.env }

const tool = (name) => path.join(ROOT, 'node_modules/.bin', name)

/** What the steps that failed said last, which is where they name their faults. */
const failures = []
const LAST_LINES = 80

/** Runs a step and prints its output in one piece, so that steps can run side by side. */
function step(name, command, args) {
  const started = performance.now()
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: ROOT, env, shell: process.platform === 'win32' })
    const output = []
    child.stdout.on('data', (chunk) => output.push(chunk))
    child.stderr.on('data', (chunk) => output.push(chunk))
    child.on('close', (code) => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1)
      console.log(`\n== ${name}: ${code === 0 ? 'passed' : 'FAILED'} in ${seconds} s`)
      const text = Buffer.concat(output).toString().trim()
      if (text) console.log(text)
      if (code !== 0) failures.push(`${name}:\n${text.split('\n').slice(-LAST_LINES).join('\n')}`)
      resolve(code === 0)
    })
  })
}

async function main() {
  ensurePackages()
  ensureBrowser([
    { name: 'fonts-noto-cjk', file: '/usr/share/fonts/opentype/noto' },
    { name: 'procps', file: '/bin/ps' },
  ])
  const { buildAll } = await import('./build.mjs')
  await buildAll()

  const checks = await Promise.all([
    step('types', tool('vue-tsc'), ['--noEmit']),
    step('lint', tool('oxlint'), ['--deny-warnings']),
    step('format', tool('prettier'), ['--check', '--log-level', 'warn', '.']),
    step('unit tests', tool('vitest'), ['run', '--project', 'unit']),
  ])
  // Alone on the machine, since real windows are sensitive to load.
  checks.push(await step('window tests', tool('vitest'), ['run', '--project', 'window']))
  const passed = checks.filter(Boolean).length
  // Again, as only the end of a long output may be kept.
  for (const failure of failures) console.log(`\n== FAILED: ${failure}`)
  console.log(`\nSteps: ${passed} passed, ${checks.length - passed} failed`)
  process.exitCode = passed === checks.length ? 0 : 1
}

main().catch((error) => {
  console.error(error.message)
  process.exitCode = 1
})
