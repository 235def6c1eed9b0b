import { fsErrorCode, isBusy } from '../../../../files/retryWhileBusy'

/** What the user reads when a skill's folder can't be changed. */
export function describeSkillFsError(error: unknown): string {
  if (isBusy(error))
    return `技能目录被占用或没有删除权限（${fsErrorCode(error)}），请退出客户端后重试；仍失败请重启电脑再装`
  return (error instanceof Error ? error.message : String(error ?? '')) || '安装失败'
}
