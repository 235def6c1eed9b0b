// Keeps the rooms of the program apart: each may import only what this table grants it.
import path from 'node:path'

/**
 * The parent of this folder, so that file names made relative to it begin like the keys of GRANTS.
 * The second way serves a Node that has no import.meta.dirname.
 */
const ROOT = path.resolve(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..')

/**
 * A room that is missing from another's list is refused to it, even where both lists look alike.
 * Grants don't pass on: services may import agent, but runtime gets src/shared from its own entry
 * and not through agent.
 */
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

/** Each area of the page may import only what comes after it. */
const PAGE_AREAS = [
  ['app', 'sidebar'],
  ['home', 'chat', 'canvas', 'settings', 'events', 'auth'],
  ['canvasChat', 'sending', 'taskSpace', 'turnView', 'composer'],
  ['conversation', 'canvasData', 'experts', 'skills', 'pocket', 'models'],
  ['markdown', 'tasks', 'handOver'],
  ['preferences', 'backend', 'reporting', 'i18n', 'classic', 'account', 'ui'],
].flat()

/** The same for the host, whose start-up is an area as well. */
const HOST_AREAS = [
  ['app', 'chatCache', 'clipboard', 'feedback', 'logArchive', 'pellory', 'promptAttachments'],
  ['sse', 'updater', 'fileSchemes', 'models', 'localRuntime', 'canvasAssets', 'experts'],
  ['skills', 'storage', 'tasks', 'home', 'sandbox', 'auth', 'backend', 'system'],
  ['http', 'ipc', 'config', 'report', 'log'],
].flat()

/**
 * Rooms without an entry here have no order inside, and their files import each other freely.
 */
const AREAS = { 'src/renderer': PAGE_AREAS, 'src/main': HOST_AREAS }

/**
 * The added slash keeps a room from claiming a neighbour whose name merely begins the same. A path
 * outside the rooms gives undefined.
 */
const roomOf = (file) =>
  Object.keys(GRANTS).find((room) => file === room || file.startsWith(room + '/'))

/**
 * "src/main/services/tasks/x.ts" gives "tasks" and "src/main/app/x.ts" gives "app", so services
 * and start-up share one order. A file directly in the room, such as "src/renderer/main.ts", gives
 * undefined.
 */
const areaOf = (file) => file.match(/^src\/(?:renderer|main(?:\/services)?)\/([^/]+)\//)?.[1]

function refusalBetweenAreas(areas, fromFile, target) {
  // A folder's own index.ts is meant where the folder is named.
  const [from, to] = [areaOf(fromFile), areaOf(target + '/')]
  // Files directly in a room belong to no area and may import from any of its areas.
  if (!from || !to || from === to) return undefined
  if (!areas.includes(from)) return `"${from}" stands alone, or is missing in the order of areas`
  // An unknown target has the index -1, below that of any known area, so one comparison refuses
  // both cases. The order also counts within a row of the lists: "home" may import "chat", but not
  // the reverse.
  if (areas.indexOf(to) < areas.indexOf(from))
    return `"${from}" must not import from "${to}", which is missing in the order of areas or stands before it`
  if (target.endsWith('.vue') && from !== 'app')
    return `Import it from the index.ts of "${to}", which names the components that others may use`
  return undefined
}

/**
 * Answers the reason for a refusal, or undefined where the import is allowed. The file must be
 * given from the root with forward slashes.
 */
export function refusal(fromFile, specifier) {
  if (!specifier.startsWith('.')) return undefined
  // "../shared/taskType" in "src/main/main.ts" becomes "src/shared/taskType", which can then be
  // looked up like a file.
  const target = path.posix.normalize(path.posix.join(path.posix.dirname(fromFile), specifier))
  if (target.startsWith('resources/')) return undefined
  const from = roomOf(fromFile)
  const to = roomOf(target)
  // This has to come before the next line, which lets pass whatever stays in its room.
  if (from === to && AREAS[from]) return refusalBetweenAreas(AREAS[from], fromFile, target)
  if (!from || from === to) return undefined
  if (to && GRANTS[from].includes(to)) return undefined
  return `${from} must not import from ${to ?? target}`
}

const rule = {
  create(context) {
    const file = path.relative(ROOT, context.filename).split(path.sep).join('/')
    const check = (node) => {
      // An export such as "export const x = 1" is the same kind of node but names no module.
      if (!node.source) return
      // An import() of a computed address has no value; it becomes the text "undefined", which
      // doesn't start with a dot and passes.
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
