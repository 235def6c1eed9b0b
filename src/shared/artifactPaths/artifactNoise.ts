// What tools, browsers and databases leave in a workspace beside the files that a user asked for.

const ARTIFACT_NOISE_DIRS = new Set([
  'node_modules',
  '__pycache__',
  'dist',
  'build',
  'out',
  'chrome-profile',
  'chrome-data',
  'puppeteer_dev_chrome_profile',
  'playwright_chromiumdev_profile',
  'playwright-artifacts',
])

const ARTIFACT_NOISE_EXTS = new Set(['tmp', 'temp', 'swp', 'swo', 'bak', 'cache', 'lock'])

const ARTIFACT_NOISE_BARE_NAMES = new Set([
  'LOCK',
  'lock',
  'index',
  'db',
  'CURRENT',
  'MANIFEST',
  'LOG',
  'Cookies',
  'History',
  'Preferences',
  'Local State',
  'SingletonLock',
])

const splitSegments = (path: string): string[] =>
  (path ?? '')
    .replace(/\\/g, '/')
    .trim()
    .replace(/^(file|agent|task-file|sandbox-file):\/+/i, '')
    .replace(/^\/+/, '')
    .replace(/^workspace\/+/, '')
    .replace(/^\.\/+/, '')
    .split('/')
    .filter(Boolean)

const isNoiseFolder = (name: string) => name.startsWith('.') || ARTIFACT_NOISE_DIRS.has(name)

export function isArtifactNoisePath(path: string): boolean {
  const folders = splitSegments(path)
  const name = folders.pop()
  if (name === undefined) return false
  // Office programs mark a document that is open by a file of such a name.
  if (folders.some(isNoiseFolder) || /^(?:\.|~\$)/.test(name)) return true
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  return name.includes('.') && extension
    ? ARTIFACT_NOISE_EXTS.has(extension)
    : ARTIFACT_NOISE_BARE_NAMES.has(name)
}

export const isArtifactCandidatePath = (path: string): boolean =>
  Boolean(path) && !isArtifactNoisePath(path)
