import { retryAsync } from '../retryAsync'
import { say } from '../say'
import { host } from '../../bridge/host'

interface Asset {
  sessionId: string
  relativePath: string
  authToken: string
  /** Names the upload in the log. */
  tag: string
}

/** Publishes a file of a task; throws what kept it from that after the last try. */
export async function uploadAsset({ sessionId: taskId, relativePath, authToken, tag }: Asset) {
  const fileName = relativePath.split(/[/\\]/).at(-1)!
  const { url, size } = await retryAsync(async () => {
    const reply = await host().uploadCourseAsset!({ taskId, relativePath, fileName, authToken })
    if (reply.success && reply.url) return reply
    throw new Error(`uploadCourseAsset 返回失败: ${reply.error || 'unknown'}`)
  }, `${tag}上传(${fileName})`)
  say(`${tag}上传成功: url=${url.split('?')[0]}, size=${size ?? '?'}`)
  return { url, size }
}
