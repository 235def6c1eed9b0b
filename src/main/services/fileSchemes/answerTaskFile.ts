import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { hostLog } from '../log/hostLog'
import { isInsideRoot } from '../system/insideRoot'
import { getTaskDirPath } from '../tasks/taskIndex'
import { decodePath, refuse } from './answers'

const TYPES: Record<string, string | undefined> = {
  '.html': 'text/html',
  '.css': 'text/css',
  '.js': 'application/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain',
  '.md': 'text/markdown',
  '.pdf': 'application/pdf',
}

/** A whole file of a task's folder; links that lead out of it are not followed. */
export async function answerTaskFile({ url }: Request): Promise<Response> {
  const { host, pathname } = new URL(url)
  const relative = decodePath(pathname)
  if (relative === undefined) return refuse(400, 'Bad Request')
  const folder = getTaskDirPath(host)
  const file = path.resolve(folder, relative)
  if (file !== folder && !isInsideRoot(folder, file)) return refuse(403, 'Forbidden')
  try {
    const type = TYPES[path.extname(file).toLowerCase()] ?? 'application/octet-stream'
    return new Response(await readFile(file), {
      headers: { 'content-type': `${type}; charset=utf-8`, 'x-content-type-options': 'nosniff' },
    })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return refuse(404, 'Not Found')
    hostLog.error('[Protocol] task-file 读取失败:', (error as Error).message)
    return refuse(500, 'Internal Error')
  }
}
