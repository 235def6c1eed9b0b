// `npm run package`: makes the folder that an operator installs on users' machines.
// `--config FILE` puts that file in the place of `config.json`.
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { readPackageConfig } from './lib/packageConfig.mjs'
import { ensurePackages } from './lib/packages.mjs'
import { ROOT } from './lib/root.mjs'

/** Folders of an installed build, by the place that they are copied from. */
const SHIPPED = {
  dist: 'dist',
  out: 'out',
  resources: 'resources',
  init_files: 'resources/init_files',
}

const WINDOWS_START = '@echo off\r\nstart "" /b "%~dp0node.exe" "%~dp0dist\\main.js" %*\r\n'
/** Also found through a link, as on a desktop or on PATH. */
const UNIX_START = `#!/bin/sh
folder="$(dirname "$(readlink -f "$0")")"
exec "$folder/node" "$folder/dist/main.js" "$@"
`

async function main() {
  const config = readPackageConfig(process.argv.slice(2))
  ensurePackages()
  const { buildAll, bundleInParts } = await import('./build.mjs')
  const { packRuntime } = await import('./lib/packRuntime.mjs')
  await buildAll()

  const { name, productName, version } = JSON.parse(
    readFileSync(path.join(ROOT, 'package.json'), 'utf8'),
  )
  const target = path.join(ROOT, 'release', `${name}-${process.platform}-${process.arch}`)
  rmSync(target, { recursive: true, force: true })
  mkdirSync(target, { recursive: true })
  for (const [source, place] of Object.entries(SHIPPED))
    cpSync(path.join(ROOT, source), path.join(target, place), {
      recursive: true,
      // The services are the operator's; the rest of what stays out belongs to the build and tests.
      filter: (file) =>
        !/^(\.stamps\.json|\.lock|test-host\.js|(services|documentReader)\.(part-.*\.)?js)$/.test(
          path.basename(file),
        ),
    })

  await packRuntime(path.join(target, 'resources/zuv'), bundleInParts)

  writeFileSync(path.join(target, 'resources/config.json'), config)
  writeFileSync(
    path.join(target, 'package.json'),
    JSON.stringify({ name, productName, version, type: 'module' }, null, 2),
  )
  // Its presence tells the program that it runs as an installed build.
  writeFileSync(path.join(target, 'packaged.json'), JSON.stringify({ version }, null, 2))

  const windows = process.platform === 'win32'
  cpSync(process.execPath, path.join(target, windows ? 'node.exe' : 'node'))
  const start = path.join(target, windows ? 'start.cmd' : 'start')
  writeFileSync(start, windows ? WINDOWS_START : UNIX_START, { mode: 0o755 })
  console.log(`Packaged: ${path.relative(process.cwd(), start)}`)
}

main().catch((error) => {
  console.error(error.message)
  process.exitCode = 1
})
