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
  agent: ['src/files'],
  services: ['agent', 'src/shared', 'src/files'],
  runtime: ['agent', 'src/shared', 'src/files'],
}

const roomOf = (file) =>
  Object.keys(GRANTS).find((room) => file === room || file.startsWith(room + '/'))

const areaOf = (file) => file.match(/^src\/renderer\/([^/]+)\//)?.[1]

/** An area's components are its own, but for those that its index.ts names. The application joins all. */
function reachesIntoArea(fromFile, target) {
  const [from, to] = [areaOf(fromFile), areaOf(target)]
  return target.endsWith('.vue') && from !== to && from !== 'app'
}

export function refusal(fromFile, specifier) {
  if (!specifier.startsWith('.')) return undefined
  const target = path.posix.normalize(path.posix.join(path.posix.dirname(fromFile), specifier))
  if (target.startsWith('resources/')) return undefined
  const from = roomOf(fromFile)
  const to = roomOf(target)
  if (!from || from === to) {
    return from === 'src/renderer' && reachesIntoArea(fromFile, target)
      ? `Import it from the index.ts of "${areaOf(target)}", which names the components that others may use`
      : undefined
  }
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
