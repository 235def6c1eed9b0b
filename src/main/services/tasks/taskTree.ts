/*
 * Builds the tree of files that a task's folder shows. listFilesRecursive and its inner nodeOf
 * call each other, one level per folder, and hand down the real paths of the folders around, which
 * is how circles and links to elsewhere are noticed. A folder that can't be read is logged and
 * becomes an empty list, so the rest of the tree remains.
 */
import type { Dirent } from 'node:fs'
import { readdir, realpath, stat } from 'node:fs/promises'
import path from 'node:path'
import { isWithin } from '../../../files/isWithin'
import type { TaskTreeNode } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'

const HIDDEN_ENTRIES = new Set(
  `.DS_Store .git .gitignore .gitkeep .idea .vscode .svn .hg .npmrc .node-modules __pycache__
  node_modules`.split(/\s+/),
)

const byKindAndName = (a: TaskTreeNode, b: TaskTreeNode) =>
  a.type === b.type ? a.name.localeCompare(b.name) : a.type === 'dir' ? -1 : 1

/**
 * What a folder holds, folders first. A link counts as what it leads to, unless that lies elsewhere or
 * is a folder around it.
 */
export async function listFilesRecursive(
  folder: string,
  base = '',
  around: string[] = [],
): Promise<TaskTreeNode[]> {
  async function nodeOf(entry: Dirent): Promise<TaskTreeNode | undefined> {
    const { name } = entry
    const file = path.join(folder, name)
    // stat follows links, so a link without a target fails here and is left out.
    const stats = await stat(file).catch(() => undefined)
    if (!stats) return undefined
    // The first entry is the real path of the topmost folder, so a link may lead to another branch
    // of the same tree.
    if (entry.isSymbolicLink() && !isWithin(within[0]!, await realpath(file))) return undefined
    const node = { name, path: path.join(base, name), mtime: stats.mtimeMs }
    return stats.isDirectory()
      ? { ...node, type: 'dir', children: await listFilesRecursive(file, node.path, within) }
      : { ...node, type: 'file', size: stats.size }
  }

  // A copy, since sibling folders are walked at the same time and must not see each other's paths.
  const within = [...around]
  try {
    const real = await realpath(folder)
    // A folder that is already around itself would never end; it stays in the tree without
    // children.
    if (around.includes(real)) return []
    within.push(real)
    const entries = await readdir(folder, { withFileTypes: true })
    const nodes = await Promise.all(
      entries.filter(({ name }) => !HIDDEN_ENTRIES.has(name)).map(nodeOf),
    )
    return nodes.filter((node) => node !== undefined).sort(byKindAndName)
  } catch (error) {
    hostLog.warn('[Task] 列出文件失败:', (error as Error).message)
    return []
  }
}
