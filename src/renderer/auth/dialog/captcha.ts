import type { CaptchaProof } from '../../../shared/hostServices'
import { ensureLegacyLoginSdks } from '../../classic/loader/loginSdks'

interface CaptchaResult {
  ret: number
  ticket: string
  randstr: string
}

declare global {
  interface Window {
    VantorCaptcha?: new (appId: string, done: (result: CaptchaResult) => void) => { show(): void }
  }
}

/** Resolves once the user has passed; `t` gives the texts of what went wrong. */
export async function showCaptcha(t: (key: string) => string): Promise<CaptchaProof> {
  const { captchaAppId } = await window.api.getAppConfig()
  if (!captchaAppId) throw new Error(t('login.errors.captchaMissing'))
  await ensureLegacyLoginSdks()
  const { VantorCaptcha } = window
  if (!VantorCaptcha) throw new Error(t('login.errors.captchaNotLoaded'))
  return new Promise((resolve, reject) => {
    const done = ({ ret, ticket, randstr }: CaptchaResult) =>
      ret === 0
        ? resolve({ Ticket: ticket, Randstr: randstr })
        : reject(new Error(t('login.errors.captchaFailed')))
    new VantorCaptcha(captchaAppId, done).show()
  })
}
