// Finds the Chromium-family browser that shows the windows; on Debian and Ubuntu root may install it.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { ROOT } from './root.mjs'

const KNOWN = JSON.parse(readFileSync(path.join(ROOT, 'src/shell/launch/browsers.json'), 'utf8'))

/**
 * On Windows this tests only that the file exists, since Node.js knows no execute permission
 * there.
 */
const isProgram = (file) => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/**
 * The variable wins and is returned unchecked. Otherwise the first program found counts, folders
 * of PATH before the known places; undefined means that there is none.
 */
export function findBrowser(env = process.env) {
  if (env.QUENLOFT_BROWSER) return env.QUENLOFT_BROWSER
  // An empty entry would turn into a bare name, looked up in the current folder.
  const folders = (env.PATH ?? '').split(path.delimiter).filter(Boolean)
  const places = KNOWN.places[process.platform] ?? []
  return [
    ...folders.flatMap((folder) => KNOWN.names.map((name) => path.join(folder, name))),
    ...places.map((place) => place.replace(/%([^%]+)%/g, (_, name) => env[name] ?? '')),
  ].find(isProgram)
}

const isDebian = () =>
  existsSync('/etc/debian_version') && existsSync('/usr/bin/apt-get') && process.getuid?.() === 0

function aptGet(...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  return spawnSync('apt-get', ['-q', ...args], { stdio: 'inherit', env }).status === 0
}

/**
 * Each extra package is given as the `name` to install and a `file` whose presence shows that it
 * is there. Only a missing browser ends in an error; extra packages that fail to install do not.
 */
export function ensureBrowser(extraPackages = []) {
  const found = findBrowser()
  const missing = extraPackages.filter(({ file }) => !existsSync(file)).map(({ name }) => name)
  if (found && missing.length === 0) return
  if (isDebian()) {
    console.log('Installing the browser that shows the windows ...')
    const wanted = [...(found ? [] : ['chromium']), ...missing]
    if (aptGet('update') && aptGet('install', '-y', '--no-install-recommends', ...wanted)) return
  }
  if (!found)
    throw new Error(
      'No Chromium-family browser was found. Install Chromium, Chrome or Edge, or name one in QUENLOFT_BROWSER.',
    )
}
