import type { HttpResponse } from '../../shared/http'
import { useUserStore } from '../account/useUserStore'
import { sendToBackend, unwrapReply } from '../backend/sendToBackend'
import type { Reply, Wanted } from '../backend/sendToBackend'

/** Why a request failed. */
export interface CanvasRequestError extends Error {
  status?: number
  /** Known only where the backend itself has answered, and not something in front of it. */
  code?: number
  /** The request may have got there, or not. */
  isUnanswered?: boolean
  /** It may still be carried out. */
  isLate?: boolean
  /** The storage won't have the file, however often it is offered. */
  isRefused?: boolean
}

const CANVAS_NOT_FOUND_CODE = 4240

/** The backend's own word that something is gone: what waits to be stored there can be given up. */
export function isCanvasNotFoundError(error: unknown): boolean {
  const { status, code } = (error ?? {}) as Partial<CanvasRequestError>
  return code === CANVAS_NOT_FOUND_CODE || (status === 404 && code !== undefined)
}

/** Also where the backend says no more than "404": whoever makes a new canvas for it does no harm. */
export const mayBeDeleted = (error: unknown): boolean =>
  isCanvasNotFoundError(error) || (error as CanvasRequestError).status === 404

const GATEWAY_TIMEOUT = 504

/** In this form the backend refuses; whatever else arrives comes from something in front of it. */
function readRefusal(data: unknown): { code: number; msg: string } | undefined {
  const { code, msg } = (data ?? {}) as { code?: unknown; msg?: unknown }
  return typeof code === 'number' && code && typeof msg === 'string' ? { code, msg } : undefined
}

function buildHttpError({ status, data, error, isLate }: HttpResponse): CanvasRequestError {
  const { code, msg } = readRefusal(data) ?? {}
  const text = msg || error || `请求失败（${status}）`
  return Object.assign(new Error(text), {
    status,
    ...(code && { code }),
    ...(data === undefined && { isUnanswered: true }),
    ...((isLate || status === GATEWAY_TIMEOUT) && { isLate: true }),
  })
}

async function send(wanted: Wanted): Promise<Reply> {
  const response = await sendToBackend(wanted, useUserStore().token)
  if (response.status === 401) throw new Error('登录已过期，请重新登录')
  if (response.status < 200 || response.status >= 300) throw buildHttpError(response)
  const { data } = response
  return readRefusal(data) ? unwrapReply(data) : (data as Reply)
}

/** In the name of the signed-in user. Answers the whole reply, or rejects with a `CanvasRequestError`. */
export const canvasRequest = {
  get: ({ url, params }: Omit<Wanted, 'data'>): Promise<Reply> => send({ url, params }),
  post: ({ url, data = {} }: Omit<Wanted, 'params'>): Promise<Reply> => send({ url, data }),
}
