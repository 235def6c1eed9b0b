import { messageOf } from '../../../shared/messageOf'
import { reportBusiness } from '../report'

type LoginStage =
  'get_phone_code' | 'get_email_code' | 'phone_login' | 'email_login' | 'switch_role'

/** The first row that matches names the kind. */
const KINDS: Array<[pattern: RegExp, kind: string]> = [
  [/没有可用的身份|暂无可用的登录身份/, 'not_whitelist'],
  [/验证码/, 'code_error'],
  [/网络|fetch failed|enotfound|econnrefused|econnreset|timeout|超时/i, 'network'],
  [/配置缺失|config/, 'config_error'],
]

const classifyLoginError = (message: string): string =>
  KINDS.find(([pattern]) => pattern.test(message))?.[1] ?? 'unknown'

/** Reports a failure and passes it on. */
export async function reportingLoginFail<T>(stage: LoginStage, run: () => Promise<T>): Promise<T> {
  try {
    return await run()
  } catch (error) {
    const message = messageOf(error)
    const type = classifyLoginError(message)
    reportBusiness({ name: 'login_fail', stage, error_type: type, error: message })
    throw error
  }
}
