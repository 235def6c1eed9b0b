import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { writeWhole } from '../src/files/writeWhole'
import { insideFolder } from './insideFolder'

const MAX_TEXT_BYTES = 512 * 1024
const MAX_ENTRIES = 500

export interface WorkspaceEntry {
  path: string
  isFolder: boolean
  size: number
}

/** The agent's own name of the folder that it works in. */
export const WORKSPACE_ROOT = '/workspace'

/** A file's path in the sandbox, where it may have been named from the workspace. */
export const sandboxPath = (given: string) =>
  path.posix.resolve(WORKSPACE_ROOT, given.replace(/^workspace(?=\/|$)/, '.'))

/** File tools over one folder, and nothing outside it. */
export function createWorkspace(folder: string) {
  const resolve = (given: string) =>
    insideFolder(folder, path.posix.relative(WORKSPACE_ROOT, sandboxPath(given)))

  const nameOf = (root: string, target: string) =>
    path.posix.join(WORKSPACE_ROOT, path.relative(root, target).split(path.sep).join('/'))

  return {
    async read(file: string): Promise<string> {
      const target = await resolve(file)
      const stats = await stat(target).catch(() => undefined)
      if (!stats?.isFile()) throw new Error(`No such file: ${file}`)
      const { size } = stats
      if (size > MAX_TEXT_BYTES) throw new Error(`Too large to read: ${file} (${size} bytes)`)
      return readFile(target, 'utf8')
    },

    /** Answers what stood there before; undefined for a new file. */
    async write(file: string, content: string): Promise<string | undefined> {
      const target = await resolve(file)
      const stats = await stat(target).catch(() => undefined)
      // The old text of a large file would weigh down the conversation that shows the change.
      const isLarge = stats && stats.size > MAX_TEXT_BYTES
      const before = isLarge ? '' : await readFile(target, 'utf8').catch(() => undefined)
      writeWhole(target, content, { isDocument: true })
      return before
    },

    readBytes: async (file: string): Promise<Buffer> => readFile(await resolve(file)),

    /** False when something of that name is there already. */
    async create(file: string, content: Uint8Array): Promise<boolean> {
      const target = await resolve(file)
      await mkdir(path.dirname(target), { recursive: true })
      return writeFile(target, content, { flag: 'wx' }).then(
        () => true,
        (error: NodeJS.ErrnoException) => {
          if (error.code === 'EEXIST') return false
          throw error
        },
      )
    },

    remove: async (file: string) => rm(await resolve(file), { recursive: true }),

    async list(start = WORKSPACE_ROOT): Promise<WorkspaceEntry[]> {
      const root = await resolve(WORKSPACE_ROOT)
      const entries: WorkspaceEntry[] = []
      const visit = async (current: string): Promise<void> => {
        for (const entry of await readdir(current, { withFileTypes: true })) {
          if (entry.name.startsWith('.') || entries.length >= MAX_ENTRIES) continue
          const target = path.join(current, entry.name)
          const isFolder = entry.isDirectory()
          const size = isFolder ? 0 : (await stat(target).catch(() => ({ size: 0 }))).size
          entries.push({ path: nameOf(root, target), isFolder, size })
          if (isFolder) await visit(target)
        }
      }
      await visit(await resolve(start)).catch((error: NodeJS.ErrnoException) => {
        if (error.code !== 'ENOENT') throw error
      })
      return entries
    },
  }
}

export type Workspace = ReturnType<typeof createWorkspace>
