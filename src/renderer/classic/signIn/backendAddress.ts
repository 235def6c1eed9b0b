import { log } from '../text/hostLog'

let address = ''
let isLoaded = false
let loading: Promise<void> | undefined

async function readConfig(): Promise<void> {
  try {
    const { apiUrl } = await window.api.getAppConfig()
    if (apiUrl) address = apiUrl
    isLoaded = true
    log(`[Auth] 配置加载成功: apiUrl=${address}`)
  } catch (error) {
    log(`[Auth] 配置加载失败: ${(error as Error).message}`)
    throw error
  }
}

/** Reads the configuration once; after a failure the next caller tries again. */
export function loadConfig(): Promise<void> {
  if (isLoaded) return Promise.resolve()
  loading ??= readConfig().finally(() => (loading = undefined))
  return loading
}

export async function backendAddress(): Promise<string> {
  await loadConfig()
  return address
}
