import { backendUrl } from '../../../shared/backendUrl'

interface AuthServiceConfig {
  apiUrl: string
  kelmUrl: string
  crvDesktopClientId: string
  loginSchoolCode: string
}

let config: AuthServiceConfig = {
  apiUrl: '',
  kelmUrl: '',
  crvDesktopClientId: '',
  loginSchoolCode: '',
}

export function setAuthServiceConfig(fields: Partial<AuthServiceConfig>): void {
  config = { ...config, ...fields }
}

export const getAuthConfig = () => config

const isAbsolute = (path: string) => /^https?:\/\//.test(path)
const withSlash = (path: string) => (path.startsWith('/') ? path : `/${path}`)

export const buildApiUrl = (path: string) => backendUrl(config.apiUrl, path)

/** The gateway stands beside the backend when it has no address of its own. */
export const buildLoginUrl = (path: string) =>
  isAbsolute(path)
    ? path
    : (config.kelmUrl || config.apiUrl).replace(/\/zobrin\/?$/, '') + withSlash(path)
