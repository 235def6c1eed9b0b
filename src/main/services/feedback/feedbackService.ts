import { randomBytes } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import type {
  FeedbackOutcome,
  FeedbackReport,
  FeedbackRequest,
  FeedbackService,
} from '../../../shared/hostServices'
import { homeFolders } from '../home/homeFolders'
import { hostLog } from '../log/hostLog'
import { uploadFileToVambo } from '../storage/uploadFileToVambo'
import { withoutRefused } from '../system/fileName'
import { ENTRY_OPTIONS, writeArchive } from '../system/writeArchive'
import { feedbackFiles } from './feedbackFiles'

const TAG = '[Feedback]'

function archiveName({ user_info: user }: FeedbackReport, seconds: number): string {
  const name = String(user?.nickname || user?.user_id || 'unknown')
  return `feedback_${withoutRefused(name).slice(0, 50)}_${seconds}.zip`
}

/** Packs a report and answers the address under which it can be read. */
async function submit(
  zipPath: string,
  feedbackId: string,
  request: FeedbackRequest,
): Promise<string> {
  const files = feedbackFiles(feedbackId, request)
  await writeArchive(zipPath, (zip) => {
    for (const { name, content } of files) zip.addBuffer(content, name, ENTRY_OPTIONS)
  })
  hostLog.info(`${TAG} 打包完成 zip=${zipPath} feedbackId=${feedbackId}`)
  const { success, url, error } = await uploadFileToVambo({
    localPath: zipPath,
    authToken: request.authToken,
    zipIfFolder: false,
    fileName: archiveName(request.report ?? {}, Number(feedbackId.split('-')[0])),
    logTag: TAG,
    specifyDir: 'feedback',
  })
  if (!success) throw new Error(`反馈包上传失败: ${error || '未知错误'}`)
  const names = files.map(({ name }) => name)
  const screenshots = names.filter((name) => name.startsWith('screenshots/')).length
  const facts = `screenshots=${screenshots} hasLog=${names.includes('corvale.log')}`
  hostLog.info(`${TAG} 提交完成 feedbackId=${feedbackId} ${facts} url=${url.split('?')[0]}`)
  return url
}

export const feedbackService = {
  async submitToVambo(request: FeedbackRequest = {}): Promise<FeedbackOutcome> {
    const folder = homeFolders.promptAttachments()
    try {
      mkdirSync(folder, { recursive: true })
    } catch (error) {
      return { success: false, error: `创建临时目录失败: ${(error as Error).message}` }
    }
    const feedbackId = `${Math.floor(Date.now() / 1000)}-${randomBytes(3).toString('hex')}`
    const zipPath = path.join(folder, `feedback-${feedbackId}.zip`)
    try {
      return { success: true, feedbackId, packageUrl: await submit(zipPath, feedbackId, request) }
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`${TAG} 提交失败:`, message)
      return { success: false, feedbackId, error: message }
    } finally {
      rmSync(zipPath, { force: true })
    }
  },
} satisfies FeedbackService
