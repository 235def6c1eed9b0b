import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { FeedbackReport, FeedbackRequest } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { getAppVersion } from '../config/appConfig'
import { hostLog } from '../log/hostLog'
import { withoutRefused } from '../system/fileName'

interface BundledFile {
  name: string
  content: Buffer
}

function describeSystem(report: FeedbackReport, version: string): string {
  return [
    `App Version: ${version}`,
    `Platform: ${report.platform || process.platform}`,
    `Host: ${process.platform} ${process.arch}`,
    `UserAgent: ${report.user_agent || ''}`,
  ].join('\n')
}

/** A name that every reader of zip files can unpack. */
const safeName = (name: string) => withoutRefused(name).slice(0, 120)

/** Numbered by their place, so that gaps tell of pictures that couldn't be taken. */
function screenshotFiles(screenshots: FeedbackRequest['screenshots']): BundledFile[] {
  if (!Array.isArray(screenshots)) return []
  return screenshots.flatMap((shot, index) => {
    if (!shot?.base64) return []
    const number = index + 1
    const name = safeName(shot.name || `screenshot-${number}.png`)
    return {
      name: `screenshots/${String(number).padStart(2, '0')}-${name}`,
      content: Buffer.from(shot.base64, 'base64'),
    }
  })
}

/** Read at once, since the log grows meanwhile. */
function logFiles(): BundledFile[] {
  const file = path.join(getShell().paths.logs, 'corvale.log')
  if (existsSync(file)) return [{ name: 'corvale.log', content: readFileSync(file) }]
  hostLog.info(`[Feedback] 未找到 log 文件: ${file}`)
  return []
}

/** What a report consists of, in the order in which it is packed. */
export function feedbackFiles(feedbackId: string, request: FeedbackRequest): BundledFile[] {
  const { report = {}, screenshots, includeLog } = request
  const version = getAppVersion() || report.client_version || ''
  const summary = {
    feedback_id: feedbackId,
    submitted_at: new Date().toISOString(),
    ...report,
    client_version: version,
  }
  return [
    { name: 'feedback.json', content: Buffer.from(JSON.stringify(summary, null, 2)) },
    { name: 'sysinfo.txt', content: Buffer.from(describeSystem(report, version)) },
    ...screenshotFiles(screenshots),
    ...(includeLog === false ? [] : logFiles()),
  ]
}
