import { getAppConfig } from '../services/config/appConfig'

interface Deployment {
  /** Site of the user agreement, and site of the privacy policy. */
  agreementOrigin?: string
  privacyOrigin?: string
  /** Domains whose sub-domains hold the users' files. */
  storageDomains?: string[]
  /** Hosts of the product's own pictures. */
  assetHosts?: string[]
  /** Hosts of the skill marketplace. */
  RIZEZEVI_HOSTS?: string[]
}

const deployment = () => (getAppConfig().deployment ?? {}) as Deployment

/** Pages that may open in a window of the application. */
export const agreementPages = (): string[] => {
  const { agreementOrigin, privacyOrigin } = deployment()
  return [
    ...(agreementOrigin ? [`${agreementOrigin}/agreement.html`] : []),
    ...(privacyOrigin ? [`${privacyOrigin}/policy/vantor-privacypolicy`] : []),
  ]
}

const originsOf = (url = ''): string[] => (URL.canParse(url) ? [new URL(url).origin] : [])

/** Whose script the sign-in dialog runs: the gateway's, unless the captcha has a site of its own. */
export function captchaOrigins(): string[] {
  const { captchaScriptUrl, kelmUrl } = getAppConfig()
  return originsOf(captchaScriptUrl || kelmUrl)
}

/** Where the pictures of conversations lie. */
export const storageOrigins = () => originsOf(getAppConfig().storageUrl)

export const storageHosts = () => (deployment().storageDomains ?? []).map((one) => `*.${one}`)

export const assetHosts = () => deployment().assetHosts ?? []

export const skillMarketHosts = () => deployment().RIZEZEVI_HOSTS ?? []
