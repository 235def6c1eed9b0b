/*
 * Maps the host of the address to a task's folder and its path to a file below it, checks that the
 * file stays inside, and only then reads it whole into memory.
 */
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { contentTypeOf } from '../../../shared/mediaTypes'
import { hostLog } from '../log/hostLog'
import { isInsideRoot } from '../system/insideRoot'
import { getTaskDirPath } from '../tasks/taskIndex'
import { decodePath, refuse } from './answers'

/** A whole file of a task's folder; links that lead out of it are not followed. */
export async function answerTaskFile({ url }: Request): Promise<Response> {
  const { host, pathname } = new URL(url)
  const relative = decodePath(pathname)
  if (relative === undefined) return refuse(400, 'Bad Request')
  const folder = getTaskDirPath(host)
  // `decodePath` has taken off leading slashes, as an absolute second part would make `resolve`
  // drop the folder; `../x` still climbs out and is left to the next check.
  const file = path.resolve(folder, relative)
  if (file !== folder && !isInsideRoot(folder, file)) return refuse(403, 'Forbidden')
  try {
    return new Response(await readFile(file), {
      headers: {
        'content-type': contentTypeOf(path.extname(file)),
        'x-content-type-options': 'nosniff',
      },
    })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return refuse(404, 'Not Found')
    hostLog.error('[Protocol] task-file 读取失败:', (error as Error).message)
    return refuse(500, 'Internal Error')
  }
}
