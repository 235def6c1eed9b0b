import { readFileSync } from 'node:fs'
import path from 'node:path'
import { APP_NAME } from '../../../shared/constants'
import type { AppConfig } from '../../../shared/hostServices'
import { getShell } from '../../../shell'

const REQUIRED_KEYS = ['apiUrl', 'kelmUrl', 'captchaAppId', 'prlRedirectHost']

let config: AppConfig | undefined

function readConfig(file: string): AppConfig {
  const text = readFileSync(file, 'utf8')
  try {
    return JSON.parse(text) as AppConfig
  } catch (error) {
    throw new Error(`[Config] ${file}: ${(error as Error).message}`)
  }
}

export function loadAppConfig(): AppConfig {
  const { isPackaged, paths } = getShell()
  const shipped = path.join(isPackaged ? paths.resources : paths.app, 'config.json')
  // A test points the built program to services of its own.
  const { QUENLOFT_HARNESS: harness, QUENLOFT_CONFIG: given } = process.env
  const file = (harness === '1' && given) || shipped
  const content = readConfig(file)
  const missing = REQUIRED_KEYS.filter((key) => !content?.[key])
  if (missing.length > 0)
    throw new Error(`[Config] config.json 缺失必填字段: ${missing.join(', ')}`)
  config = { ...content }
  return config
}

export const getAppConfig = (): AppConfig => config ?? loadAppConfig()

export const getAppEnv = () => (getAppConfig().env === 'test' ? 'test' : 'prod')

export const getAppName = () => (getAppEnv() === 'test' ? `${APP_NAME}测试版` : APP_NAME)

export const getAppVersion = () => getAppConfig().version || getShell().appVersion
