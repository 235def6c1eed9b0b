import { randomBytes } from 'node:crypto'
import type { ReportLevel } from '../../../shared/reporting'
import type { ExtraFields } from './extraFields'
import { sanitizeAndTruncate } from './masking'
import { createRateLimit } from './rateLimit'

const FLUSH_INTERVAL_MS = 5_000
const FLUSH_BATCH_SIZE = 50
const MAX_QUEUE_SIZE = 2_000
const HTTP_TIMEOUT_MS = 10_000

/** One for each run of the program, so that its entries can be found together. */
const SESSION_ID = randomBytes(8).toString('hex')

export interface LogReportItem {
  ts: number
  level: ReportLevel
  module: string
  message: string
  stack?: string
  requestId?: string
  ext?: ExtraFields
}

interface UserContext {
  userId: string
  userName: string
  schoolId: string
  schoolName: string
  roleId: string
  userLabel: string
}

export interface ReporterOptions {
  /** Where batches are posted, without the topic. */
  endpoint: string
  topicId: string
  deviceId: string
  appVersion: string
  clientType: string
  getUserContext(): UserContext
}

const unlessEmpty = (fields: Record<string, string>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== ''))

function toContents(item: LogReportItem, shared: Record<string, string>) {
  const ext = Object.entries(item.ext ?? {}).map(([key, value]) => [`ext_${key}`, value])
  return {
    level: item.level,
    module: item.module,
    message: item.message,
    ...(item.stack && { stack: item.stack }),
    ...(item.requestId && { request_id: item.requestId }),
    ...Object.fromEntries(ext),
    ...shared,
  }
}

/** Sends log items in batches. Reporting never slows its callers down and never fails them. */
export function createLogReporter(options: ReporterOptions) {
  const queue: LogReportItem[] = []
  const rateLimit = createRateLimit()
  let running: Promise<void> | undefined

  function buildBatch(items: LogReportItem[]): string {
    const user = options.getUserContext()
    const shared = unlessEmpty({
      app_version: options.appVersion,
      client_type: options.clientType,
      platform: process.platform,
      arch: process.arch,
      session_id: SESSION_ID,
      user_id: user.userId,
      user_name: user.userName,
      school_id: user.schoolId,
      school_name: user.schoolName,
      role_id: user.roleId,
      user_label: user.userLabel,
    })
    const logs = items.map((item) => ({ time: item.ts, contents: toContents(item, shared) }))
    return JSON.stringify({ logs, source: options.deviceId })
  }

  async function postBatch(): Promise<void> {
    try {
      const body = buildBatch(queue.splice(0, FLUSH_BATCH_SIZE))
      if (!rateLimit.allow(Buffer.byteLength(body))) return
      const topic = encodeURIComponent(options.topicId)
      const response = await fetch(`${options.endpoint}?topic_id=${topic}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body,
        signal: AbortSignal.timeout(HTTP_TIMEOUT_MS),
      })
      await response.body?.cancel()
    } catch {
      // The batch is lost; a log service that is down must not fill the memory.
    }
  }

  /** One post at a time, built outside the call that filled the batch. */
  function flush(): Promise<void> {
    running ??= Promise.resolve()
      .then(postBatch)
      .finally(() => (running = undefined))
    return running
  }

  const timer = setInterval(() => {
    if (queue.length > 0) void flush()
  }, FLUSH_INTERVAL_MS)
  timer.unref()

  return {
    enqueue(item: LogReportItem): void {
      if (queue.length >= MAX_QUEUE_SIZE) queue.splice(0, queue.length - MAX_QUEUE_SIZE + 1)
      queue.push({
        ...item,
        message: sanitizeAndTruncate(item.message),
        ...(item.stack && { stack: sanitizeAndTruncate(item.stack) }),
      })
      if (queue.length >= FLUSH_BATCH_SIZE) void flush()
    },
    async flushNow(): Promise<void> {
      for (let round = 0; round < 2 && (running || queue.length > 0); round++) await flush()
    },
    stop: () => clearInterval(timer),
  }
}

export type LogReporter = ReturnType<typeof createLogReporter>
