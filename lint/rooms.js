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
  runtime: ['agent', 'src/files'],
}

// Page areas whose components every other area may draw with.
const COMMON_AREAS = ['ui', 'app']

const roomOf = (file) =>
  Object.keys(GRANTS).find((room) => file === room || file.startsWith(room + '/'))

const areaOf = (file) => file.match(/^src\/renderer\/([^/]+)\//)?.[1]

export function refusal(fromFile, specifier) {
  if (!specifier.startsWith('.')) return undefined
  const target = path.posix.normalize(path.posix.join(path.posix.dirname(fromFile), specifier))
  if (target.startsWith('resources/')) return undefined
  const from = roomOf(fromFile)
  const to = roomOf(target)
  if (!from || from === to) {
    const area = areaOf(target)
    const reachesIn =
      from === 'src/renderer' &&
      target.endsWith('.vue') &&
      area !== areaOf(fromFile) &&
      !COMMON_AREAS.includes(area) &&
      !COMMON_AREAS.includes(areaOf(fromFile))
    return reachesIn
      ? `A page area must not use the components of "${area}"; talk through stores or the event bus`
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
