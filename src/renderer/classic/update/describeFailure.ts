import { resolveNetworkErrorMessage } from '../../../shared/errors/networkErrors'

/** What the system calls a failure, and what the user can make of it. */
const TEXTS: Array<[pattern: RegExp, text: string]> = [
  [/\b(?:ENOSPC|EDQUOT)\b/, '磁盘空间不足，请清理后重试'],
  [/^terminated$/, '连接已中断，请稍后重试'],
  [/aborted due to timeout/, '连接超时，请检查网络后重试'],
]

export const describeFailure = (error = ''): string =>
  TEXTS.find(([pattern]) => pattern.test(error))?.[1] ??
  resolveNetworkErrorMessage(error) ??
  (error || '未知错误')
