import { messageOf } from '../../../../shared/messageOf'
import { host } from '../../bridge/host'
import { readCourseFile } from '../files/readCourseFile'
import { foldersOf, taskFiles } from '../files/taskFiles'
import type { TaskFile } from '../files/taskFiles'
import { uploadAsset } from '../files/uploadAsset'
import { hashContent } from '../keys'
import { say } from '../say'
import type { SyncState } from '../syncState'

/** The scripts and styles in the very folder of a page. */
async function listSiblingJsAndCssAssets(sessionId: string, pagePath: string): Promise<TaskFile[]> {
  const folder = foldersOf(pagePath).join('/')
  try {
    const files = taskFiles(await host().listTaskFiles?.(sessionId))
    return files.filter(
      ({ name, folders }) => folders.join('/') === folder && /\.(js|css)$/i.test(name),
    )
  } catch (error) {
    say(`列同目录兄弟资产失败（静默降级）: dirPrefix="${folder}" ${messageOf(error)}`)
    return []
  }
}

/** Publishes what a page loads from beside it, unless it is there already; the lesson goes on without. */
export async function uploadSiblingAssets(
  assets: SyncState['assets'],
  { sessionId, pagePath, authToken }: { sessionId: string; pagePath: string; authToken: string },
): Promise<void> {
  async function upload({ name, path, folders }: TaskFile): Promise<void> {
    const text = await readCourseFile(path, sessionId)
    const contentHash = text ? hashContent(text) : ''
    const prefix = folders.map((folder) => `${folder}/`).join('')
    const key = [sessionId, prefix, name.toLowerCase()].join('|')
    if (contentHash && assets.find(key, contentHash)) {
      say(`兄弟资产指纹命中，跳过上传: ${name}`)
      return
    }
    try {
      await uploadAsset({ sessionId, relativePath: path, authToken, tag: '兄弟资产' })
      if (contentHash) assets.keep(sessionId, key, { contentHash })
    } catch (error) {
      say(`兄弟资产上传最终失败（静默降级）: ${name} ${messageOf(error)}`)
    }
  }

  const files = await listSiblingJsAndCssAssets(sessionId, pagePath)
  const names = files.map(({ name }) => name).join(', ')
  say(
    files.length > 0
      ? `同目录扫到 ${files.length} 个兄弟资产: ${names}`
      : '同目录无 .js/.css 兄弟资产',
  )
  await Promise.all(files.map(upload))
}
