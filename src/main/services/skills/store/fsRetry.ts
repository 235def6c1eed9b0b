import { setTimeout as wait } from 'node:timers/promises'

/** Somebody has a file open, as virus scanners do for a moment. */
const RETRYABLE_FS_REMOVE_CODES = ['EPERM', 'EBUSY', 'ENOTEMPTY', 'EACCES']
const REMOVE_RETRY_DELAYS_MS = [100, 300, 600]

const fsErrorCode = (error: unknown): string =>
  String((error as NodeJS.ErrnoException | undefined)?.code ?? '')

const isBusy = (error: unknown) => RETRYABLE_FS_REMOVE_CODES.includes(fsErrorCode(error))

export async function retryWhileBusy<T>(
  attempt: () => Promise<T>,
  onRetry: (waitMs: number, code: string) => void = () => {},
): Promise<T> {
  for (const delay of REMOVE_RETRY_DELAYS_MS)
    try {
      return await attempt()
    } catch (error) {
      if (!isBusy(error)) throw error
      onRetry(delay, fsErrorCode(error))
      await wait(delay)
    }
  return attempt()
}

/** What the user reads when a skill's folder can't be changed. */
export function describeSkillFsError(error: unknown): string {
  if (isBusy(error))
    return `技能目录被占用或没有删除权限（${fsErrorCode(error)}），请退出客户端后重试；仍失败请重启电脑再装`
  return (error instanceof Error ? error.message : String(error ?? '')) || '安装失败'
}
