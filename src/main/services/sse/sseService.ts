import type { ReadableStream } from 'node:stream/web'
import type { StreamRequest, StreamResult } from '../../../shared/hostServices'
import type { HostMessages } from '../../../shared/push'
import type { ShellWindow } from '../../../shell'
import { guardedFetch } from '../http/guardedFetch'
import { checkOutboundUrlResolved } from '../http/outboundGuard'
import { sendToWindow } from '../ipc/push'
import { hostLog } from '../log/hostLog'
import { readDataLines } from './eventLines'
import { toStreamPayload } from './plainReply'

const DEFAULT_HEADERS = { 'Content-Type': 'application/json', 'Cache-Control': 'no-cache' }

const running = new Map<string, AbortController>()

let getMainWindow: () => ShellWindow | undefined = () => undefined

export function setSseServiceConfig(config: { getMainWindow: typeof getMainWindow }): void {
  getMainWindow = config.getMainWindow
}

/** All messages go to the window that was there when the stream began; none after an abort. */
function createMessenger(requestId: string, signal: AbortSignal) {
  const window = getMainWindow()
  const send = <C extends keyof HostMessages>(channel: C, message: HostMessages[C]) => {
    if (!signal.aborted) sendToWindow(window, channel, message)
  }
  return {
    data: (data: string) => send('sse:data', { requestId, data }),
    end: () => send('sse:end', { requestId }),
    error: (error: string) => send('sse:error', { requestId, error }),
  }
}

type Messenger = ReturnType<typeof createMessenger>

async function forward(response: Response, messages: Messenger): Promise<StreamResult> {
  if (!response.ok) {
    const msg = (await response.text().catch(() => '')) || `HTTP ${response.status}`
    messages.data(JSON.stringify({ code: response.status, msg }))
    messages.end()
    return { success: false, error: `HTTP ${response.status}` }
  }
  if (!response.headers.get('content-type')?.includes('text/event-stream')) {
    messages.data(toStreamPayload(await response.text()))
    messages.end()
    return { success: true }
  }
  if (!response.body) return { success: false, error: 'No response body' }
  for await (const payload of readDataLines(response.body as ReadableStream<Uint8Array>)) {
    if (/^\[(DONE|done)\]$/.test(payload)) messages.end()
    else messages.data(payload)
  }
  messages.end()
  return { success: true }
}

async function run(request: StreamRequest, signal: AbortSignal): Promise<StreamResult> {
  const { url, method = 'POST', body, requestId } = request
  const check = await checkOutboundUrlResolved(url)
  if (!check.ok) {
    hostLog.error('[SSE] 拦截非法目标:', check.reason)
    return { success: false, error: check.reason }
  }
  const messages = createMessenger(requestId, signal)
  const fail = (what: string, { message }: Error) => {
    hostLog.error(`[SSE] ${what}:`, message)
    messages.error(message)
    return message
  }

  let response: Response
  try {
    const headers = { ...DEFAULT_HEADERS, ...request.headers }
    response = await guardedFetch(url, { method, headers, body, signal })
  } catch (error) {
    if (signal.aborted) return { success: true, aborted: true }
    return { success: false, error: fail('请求失败', error as Error) }
  }
  try {
    return await forward(response, messages)
  } catch (error) {
    if (!signal.aborted) fail('读取流错误', error as Error)
    return { success: true }
  }
}

function abort(requestId: string): void {
  running.get(requestId)?.abort()
  running.delete(requestId)
}

/** Event streams for the page, which can't read them from other origins itself. */
export const sseService = {
  async request(request: StreamRequest): Promise<StreamResult> {
    const { requestId } = request
    abort(requestId)
    const controller = new AbortController()
    running.set(requestId, controller)
    try {
      return await run(request, controller.signal)
    } finally {
      // A newer stream may have taken the name meanwhile.
      if (running.get(requestId) === controller) running.delete(requestId)
    }
  },

  async abort(requestId: string): Promise<StreamResult> {
    abort(requestId)
    return { success: true }
  },
}
