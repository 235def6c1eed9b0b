import { forgetScript, loadScriptSequentially } from './scriptLoader'

/** Scripts of outside services that the sign-in needs, by the global that each defines. */
const LEGACY_LOGIN_SDKS = [{ path: '/captcha/captcha.js', globalKey: 'VantorCaptcha' }]

/** The captcha stands beside the sign-in gateway, unless the configuration names another place. */
async function addressOf(path: string): Promise<string> {
  const { captchaScriptUrl, kelmUrl } = await window.api.getAppConfig()
  return captchaScriptUrl || new URL(path, kelmUrl).href
}

async function ensureSdk({ path, globalKey }: (typeof LEGACY_LOGIN_SDKS)[number]): Promise<void> {
  if (globalKey in window) return
  const src = await addressOf(path)
  try {
    await loadScriptSequentially(src)
    if (!(globalKey in window)) throw new Error(`登录依赖加载失败: ${globalKey}`)
  } catch (error) {
    forgetScript(src)
    throw error
  }
}

export async function ensureLegacyLoginSdks(): Promise<void> {
  for (const sdk of LEGACY_LOGIN_SDKS) await ensureSdk(sdk)
}
