import { messageOf } from '../../../../shared/messageOf'
import { say } from '../say'
import { host } from '../../bridge/host'
import { foldersOf, taskFiles } from './taskFiles'
import type { TaskFile } from './taskFiles'
import { uploadAsset } from './uploadAsset'

/** The best first. */
const COVER_EXTENSIONS = ['.svg', '.png', '.jpg', '.jpeg', '.webp', '.gif']

const rankOf = ({ name }: TaskFile) =>
  COVER_EXTENSIONS.findIndex((extension) => name.toLowerCase() === `cover${extension}`)

function commonDepth(folders: string[], others: string[]): number {
  const end = folders.findIndex((folder, index) => folder !== others[index])
  return end === -1 ? folders.length : end
}

/** The cover that lies nearest to the course. */
function nearestCover(files: TaskFile[], courseFolders: string[]): TaskFile | undefined {
  const depth = (file: TaskFile) => commonDepth(file.folders, courseFolders)
  const covers = files.filter((file) => rankOf(file) >= 0)
  covers.sort((one, other) => depth(other) - depth(one) || rankOf(one) - rankOf(other))
  return covers[0]
}

/** Addresses by session, path and time: a cover that was drawn anew is another one. */
const coverUrlCache = new Map<string, string>()

async function findCover(sessionId: string, coursePath: string): Promise<TaskFile | undefined> {
  const { uploadCourseAsset, listTaskFiles } = host()
  if (!uploadCourseAsset || !listTaskFiles) {
    say('uploadCourseAsset / listTaskFiles 不可用，跳过 cover 上传')
    return undefined
  }
  try {
    const cover = nearestCover(taskFiles(await listTaskFiles(sessionId)), foldersOf(coursePath))
    say(
      cover
        ? `cover 命中: relPath=${cover.path}`
        : `整棵文件树未找到 cover.{${COVER_EXTENSIONS.join(',')}}，跳过`,
    )
    return cover
  } catch (error) {
    say(`listTaskFiles 失败（cover 跳过）: ${messageOf(error)}`)
    return undefined
  }
}

/** The address of a course's cover, or an empty text: a lesson does without. */
export async function findAndUploadCover(sessionId: string, coursePath: string): Promise<string> {
  const cover = await findCover(sessionId, coursePath)
  if (!cover) return ''
  const key = [sessionId, cover.path, cover.mtime].join('|')
  const known = coverUrlCache.get(key)
  if (known) {
    say(`cover 内存命中，复用 url: ${known.split('?')[0]}`)
    return known
  }
  const authToken = window.AuthUtils?.getAuthToken()
  if (!authToken) {
    say('未获取到 authToken，cover 上传中止')
    return ''
  }
  try {
    const { url } = await uploadAsset({
      sessionId,
      relativePath: cover.path,
      authToken,
      tag: 'cover ',
    })
    coverUrlCache.set(key, url)
    return url
  } catch (error) {
    say(`cover 上传最终失败（静默降级）: ${messageOf(error)}`)
    return ''
  }
}
