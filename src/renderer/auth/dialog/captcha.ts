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

/** A captcha takes the focus and may not give it back. */
function keepFocus(): () => void {
  const place = document.activeElement as HTMLElement | null
  return () => place?.focus()
}

/** Resolves once the user has passed; `t` gives the texts of what went wrong. */
export async function showCaptcha(t: (key: string) => string): Promise<CaptchaProof> {
  const { captchaAppId } = await window.api.getAppConfig()
  if (!captchaAppId) throw new Error(t('login.errors.captchaMissing'))
  await ensureLegacyLoginSdks()
  const { VantorCaptcha } = window
  if (!VantorCaptcha) throw new Error(t('login.errors.captchaNotLoaded'))
  const returnFocus = keepFocus()
  return new Promise((resolve, reject) => {
    function done({ ret, ticket, randstr }: CaptchaResult): void {
      returnFocus()
      if (ret === 0) resolve({ Ticket: ticket, Randstr: randstr })
      else reject(new Error(t('login.errors.captchaFailed')))
    }
    new VantorCaptcha(captchaAppId, done).show()
  })
}
