/*
 * Maps whatever was thrown to one of a fixed set of codes, with a text for users and whether
 * trying again may help; the table decides all three.
 */
import { codeOf } from '../codedError'

interface LocalErrorInfo {
  code: string
  message: string
  recoverable: boolean
}

const ERRORS: Record<string, [message: string, recoverable: boolean]> = {
  SESSION_BUSY: ['上一个任务正在执行，请稍后再试', true],
  SESSION_LIMIT_REACHED: ['已达会话数上限，请先关闭一个任务再继续', false],
  MUX_UNAUTHORIZED: ['本地运行时鉴权失效，请重启客户端后重试', true],
  HOST_EXIT: ['本地运行时意外退出', true],
  HOST_START_FAILED: ['本地运行时启动失败', true],
  HOST_START_NODE_INCOMPAT: ['本地运行时的 Node 版本不兼容，请重新安装客户端', false],
  HOST_START_SIGNATURE: ['本地运行时签名校验失败，请从官方渠道重新安装', false],
  HOST_START_PORT_IN_USE: ['本地运行时端口被占用，请关闭占用该端口的程序后重试', true],
  RUNTIME_MISSING: ['本地运行时文件缺失，请重新安装客户端', false],
  UNKNOWN: ['本地任务执行失败，请重试', true],
}

/** A failure as reports name it. */
export function mapZuvError(error: unknown): LocalErrorInfo {
  const code = codeOf(error)
  // `hasOwn` keeps inherited names such as `toString` from passing as codes. An unlisted code, say
  // `E42`, becomes `UNKNOWN`.
  const known = typeof code === 'string' && Object.hasOwn(ERRORS, code) ? code : 'UNKNOWN'
  const [message, recoverable] = ERRORS[known]!
  return { code: known, message, recoverable }
}
