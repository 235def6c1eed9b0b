// Keeps the rooms of the program apart: each may import only what this table grants it.
import path from 'node:path'

const ROOT = path.resolve(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..')

const GRANTS = {
  'src/shared': [],
  'src/files': [],
  'src/shell': ['src/shared', 'src/files'],
  'src/main': ['src/shared', 'src/files', 'src/shell'],
  'src/bridge': ['src/shared'],
  'src/renderer': ['src/shared'],
  agent: ['src/shared', 'src/files'],
  services: ['agent', 'src/shared', 'src/files'],
  runtime: ['agent', 'src/shared', 'src/files'],
}

/** The areas of the page: each may import only what comes after it. */
const AREAS = [
  ['app', 'sidebar'],
  ['home', 'chat', 'canvas', 'settings', 'events', 'auth'],
  ['canvasChat', 'sending', 'taskSpace', 'turnView', 'composer'],
  ['conversation', 'canvasData', 'experts', 'skills', 'pocket', 'models'],
  ['markdown', 'tasks', 'handOver'],
  ['preferences', 'backend', 'reporting', 'i18n', 'classic', 'account', 'ui'],
].flat()

const roomOf = (file) =>
  Object.keys(GRANTS).find((room) => file === room || file.startsWith(room + '/'))

const areaOf = (file) => file.match(/^src\/renderer\/([^/]+)\//)?.[1]

function refusalBetweenAreas(fromFile, target) {
  // A folder's own index.ts is meant where the folder is named.
  const [from, to] = [areaOf(fromFile), areaOf(target + '/')]
  if (!from || !to || from === to) return undefined
  if (!AREAS.includes(from)) return `"${from}" stands alone, or is missing in the order of areas`
  if (AREAS.indexOf(to) < AREAS.indexOf(from))
    return `"${from}" must not import from "${to}", which is missing in the order of areas or stands before it`
  if (target.endsWith('.vue') && from !== 'app')
    return `Import it from the index.ts of "${to}", which names the components that others may use`
  return undefined
}

export function refusal(fromFile, specifier) {
  if (!specifier.startsWith('.')) return undefined
  const target = path.posix.normalize(path.posix.join(path.posix.dirname(fromFile), specifier))
  if (target.startsWith('resources/')) return undefined
  const from = roomOf(fromFile)
  const to = roomOf(target)
  if (from === 'src/renderer' && to === from) return refusalBetweenAreas(fromFile, target)
  if (!from || from === to) return undefined
  if (to && GRANTS[from].includes(to)) return undefined
  return `${from} must not import from ${to ?? target}`
}

const rule = {
  create(context) {
    const file = path.relative(ROOT, context.filename).split(path.sep).join('/')
    const check = (node) => {
      if (!node.source) return
      const message = refusal(file, String(node.source.value))
      if (message) context.report({ node: node.source, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}

export default { meta: { name: 'rooms' }, rules: { imports: rule } }
