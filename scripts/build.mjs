// Builds what changed since the last build: `node scripts/build.mjs [--force]`.
import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { createFingerprints, readStamps, writeStamps } from './lib/fingerprint.mjs'
import { withBuildLock } from './lib/lock.mjs'
import { ROOT } from './lib/root.mjs'
import { DOCUMENT_READER, layOutRuntime } from './lib/runtime.mjs'

const CLASSIC = 'src/renderer/classic/shared'

/** One plain script: everything it imports is bundled in, nothing leaks into the page. */
async function bundle(input, output, options = {}) {
  // Loaded at the call, so a build that finds nothing changed doesn't load the bundler here. The
  // caller's output is merged over the defaults after the other options are spread, which lets
  // bundleInParts switch file off and codeSplitting on.
  const { build } = await import('rolldown')
  await build({
    input: path.join(ROOT, input),
    logLevel: 'warn',
    ...options,
    output: { file: path.resolve(ROOT, output), codeSplitting: false, ...options.output },
  })
}

export const bundleForNode = (input, output) =>
  bundle(input, output, { platform: 'node', output: { format: 'esm' } })

/** What is loaded on demand lies in files beside the script, so that starting costs nothing for it. */
export async function bundleInParts(input, output) {
  const { dir, name } = path.parse(path.resolve(ROOT, output))
  // The folder must exist before the loop, as readdirSync throws on a missing one.
  mkdirSync(dir, { recursive: true })
  // A part's name holds a hash, so a changed part gets a new name and the old one would stay
  // behind. The prefix keeps to one script: main.part- leaves alone the parts of services.js,
  // which another target puts into the same folder during the same build.
  for (const file of readdirSync(dir))
    if (file.startsWith(`${name}.part-`)) rmSync(path.join(dir, file))
  await bundle(input, output, {
    platform: 'node',
    output: {
      format: 'esm',
      file: undefined,
      codeSplitting: true,
      dir,
      entryFileNames: `${name}.js`,
      chunkFileNames: `${name}.part-[name]-[hash].js`,
    },
  })
}

const bundleForPage = (input, output, name) =>
  bundle(input, output, { platform: 'browser', output: { format: 'iife', name } })

async function bundleToText(input, output) {
  const { build } = await import('rolldown')
  const { output: parts } = await build({ input: path.join(ROOT, input), write: false, output })
  return parts[0].code
}

/** A script whose constants the page's other scripts share, which a wrapper would keep from them. */
async function writeConstants(input, output) {
  // With no format given the bundle is an ES module, which the import from a data URL needs. That
  // import runs the code in Node, so it must not need a page.
  const code = await bundleToText(input)
  const constants = await import(`data:text/javascript,${encodeURIComponent(code)}`)
  // Each export becomes a top-level const, so LIMIT = 3 is written as "const LIMIT = 3". Values
  // pass through JSON: a function would come out as undefined. Exports need names, since a default
  // export would give "const default".
  const lines = Object.entries(constants).map(
    ([name, value]) => `const ${name} = ${JSON.stringify(value, null, 2)}\n`,
  )
  mkdirSync(path.dirname(path.join(ROOT, output)), { recursive: true })
  writeFileSync(path.join(ROOT, output), lines.join(''))
}

const CONSTANTS = 'utils/learningBridge.ts'

/**
 * Paths get forward slashes first, so that the patterns also match on Windows. Files directly in
 * utils or components count: utils/a.ts is kept, while utils/deep/a.ts, utils/a.test.ts and
 * utils/a.d.ts are not.
 */
const classicScripts = () =>
  readdirSync(path.join(ROOT, CLASSIC), { recursive: true })
    .map((file) => file.split(path.sep).join('/'))
    .filter((file) => file.endsWith('.ts') && !/\.(test|d)\.ts$/.test(file))
    .filter((file) => /^(utils|components)\/[^/]+$/.test(file))

/** With style and script inside: the first thing that users see waits for no second file. */
async function splashPage() {
  const read = (name) => readFileSync(path.join(ROOT, 'src/renderer/splash', name), 'utf8')
  const script = await bundleToText('src/renderer/splash/splash.ts', { format: 'iife' })
  // The browser compares this hash with the exact text between the script tags, so nothing, not
  // even a space, may be added around the script below.
  const hash = createHash('sha256').update(script).digest('base64')
  // The replacements are functions because a "$&" inside the style or script would otherwise be
  // read as a pattern. The last one uses "$&" on purpose, to keep the matched policy and append to
  // it. Each searched text must stand in splash.html exactly as written here.
  return read('splash.html')
    .replace(
      '<link rel="stylesheet" href="splash.css" />',
      () => `<style>${read('splash.css')}</style>`,
    )
    .replace('<script src="splash.js"></script>', () => `<script>${script}</script>`)
    .replace("default-src 'self'", `$&; script-src-elem 'sha256-${hash}'`)
}

const HOST_SOURCES = ['src/main', 'src/shell', 'src/files', 'src/shared']
const TEST_HOST = 'tests/support/hostForLocalModels.ts'

/**
 * Each target names its sources and how to build from them. A change outside the sources goes
 * unnoticed, so whatever run reads has to be covered by them; pdfjs lists the lock file because
 * its input comes from an installed package. The targets run side by side, so none may count on
 * the output of another.
 */
const TARGETS = {
  host: {
    sources: HOST_SOURCES,
    run: () => bundleInParts('src/main/main.ts', 'dist/main.js'),
  },
  // Only tests start it, and it is never installed.
  testHost: {
    sources: [...HOST_SOURCES, TEST_HOST],
    run: () => bundleForNode(TEST_HOST, 'dist/test-host.js'),
  },
  bridges: {
    sources: ['src/bridge', 'src/shared'],
    run: async () => {
      for (const [entry, output] of [
        ['main', 'bridge'],
        ['splash', 'splash-bridge'],
      ])
        await bundleForPage(`src/bridge/${entry}.ts`, `dist/${output}.js`, 'bridge')
    },
  },
  splash: {
    sources: ['src/renderer/splash', 'src/shared', 'resources/images'],
    run: async () => {
      // No other target is sure to have made dist by now, and writeFileSync doesn't create
      // folders.
      mkdirSync(path.join(ROOT, 'dist'), { recursive: true })
      writeFileSync(path.join(ROOT, 'dist/splash.html'), await splashPage())
      for (const file of ['icon.png', 'splash-logo.png'])
        cpSync(path.join(ROOT, 'resources/images', file), path.join(ROOT, 'dist', file))
    },
  },
  services: {
    sources: ['services', 'agent', 'src/files', 'src/shared'],
    run: async () => {
      await bundleInParts('services/main.ts', 'dist/services.js')
      await bundleInParts(DOCUMENT_READER, 'dist/documentReader.js')
      const pictures = path.join(ROOT, 'services/inspirations/pictures')
      cpSync(pictures, path.join(ROOT, 'dist/inspirations'), { recursive: true })
    },
  },
  runtime: {
    sources: ['runtime', 'agent', 'src/files', 'src/shared', 'scripts/lib/runtime.mjs'],
    run: () => layOutRuntime(path.join(ROOT, 'zuv-runtime'), { bundle: bundleInParts }),
  },
  // What the program itself adds to the runtime.
  plugins: {
    sources: ['runtime', 'src/shared'],
    run: async () => {
      for (const name of ['credentials', 'webSearch'])
        await bundleForNode(`runtime/plugins/${name}.ts`, `dist/runtime-plugins/${name}.js`)
    },
  },
  // What the renderer of PDF documents loads as they need it.
  pdfjs: {
    sources: ['package-lock.json'],
    run: async () => {
      for (const folder of ['cmaps', 'iccs', 'standard_fonts', 'wasm'])
        cpSync(
          path.join(ROOT, 'node_modules/pdfjs-dist', folder),
          path.join(ROOT, 'resources/pdfjs', folder),
          { recursive: true },
        )
    },
  },
  classic: {
    sources: ['src/renderer/classic', 'src/renderer/ui', 'src/shared'],
    run: async () => {
      for (const file of classicScripts()) {
        // The file of constants must not be wrapped in a function, unlike the others. Paths below
        // the shared folder are kept: utils/a.ts becomes dist/renderer/shared/utils/a.js.
        const build = file === CONSTANTS ? writeConstants : bundleForPage
        await build(`${CLASSIC}/${file}`, `dist/renderer/shared/${file.replace(/\.ts$/, '.js')}`)
      }
    },
  },
  page: {
    sources: ['src/renderer', 'src/shared', 'scripts/lib', 'vite.config.ts'],
    run: async () => {
      const { build } = await import('vite')
      await build({ configFile: path.join(ROOT, 'vite.config.ts'), logLevel: 'warn' })
    },
  },
}

export const buildAll = (options) => withBuildLock(() => buildChanged(options))

/** Resolves to the names of what had changed. */
async function buildChanged({ force = false, except = [], log = console.log } = {}) {
  const stamps = force ? {} : readStamps()
  const built = []
  const fingerprint = createFingerprints()
  // allSettled lets the other targets finish when one fails, so their work still gets its stamp.
  const outcomes = await Promise.allSettled(
    Object.entries(TARGETS).map(async ([name, target]) => {
      if (except.includes(name)) return
      if (!target.sources.every((source) => existsSync(path.join(ROOT, source))))
        throw new Error(`${name}: a source folder is missing`)
      // The build script and the lock file count as sources of each target, so a new build step or
      // package version builds them all again.
      const stamp = fingerprint([...target.sources, 'scripts/build.mjs', 'package-lock.json'])
      if (stamps[name] === stamp) return
      const started = performance.now()
      // The old stamp goes before the run and the new one is set after it, so a target that fails
      // has none and is tried again next time.
      delete stamps[name]
      await target.run()
      stamps[name] = stamp
      built.push(name)
      log(`built ${name} in ${Math.round(performance.now() - started)} ms`)
    }),
  )
  // Written before the failures are thrown, or the targets that did succeed would be built again.
  writeStamps(stamps)
  const failures = outcomes.filter((outcome) => outcome.status === 'rejected')
  if (failures.length > 0)
    throw new AggregateError(
      failures.map((failure) => failure.reason),
      failures.map((failure) => String(failure.reason?.message ?? failure.reason)).join('\n'),
    )
  return built
}

// True when the script is started by itself; dev.mjs imports it and calls buildAll on its own
// terms.
if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href)
  buildAll({ force: process.argv.includes('--force') }).catch((error) => {
    console.error(error.message)
    process.exitCode = 1
  })
