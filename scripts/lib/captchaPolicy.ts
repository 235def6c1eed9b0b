import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Lets the page run the captcha of the configured sign-in gateway, and no other site's scripts. */
export function captchaPolicy(configFile: string): Plugin {
  return {
    name: 'captcha-policy',
    transformIndexHtml(html) {
      const { captchaScriptUrl, kelmUrl } = JSON.parse(readFileSync(configFile, 'utf8'))
      const { origin } = new URL(captchaScriptUrl || kelmUrl)
      return html.replace(/\b(script|frame)-src 'self'/g, `$& ${origin}`)
    },
  }
}
