import { CLASSIC_SCRIPTS } from './classicScripts'
import { ensureLegacyLoginSdks } from './loginSdks'
import { loadScriptSequentially } from './scriptLoader'

let loginFoundationRuntimeReady = false

/** Runs the classic scripts one after the other; the first failure leaves the rest out. */
export async function ensureLegacyLoginFoundationRuntime(): Promise<void> {
  if (loginFoundationRuntimeReady) return
  ensureLegacyLoginSdks().catch((error) =>
    console.warn('[LegacyRuntime] 登录 SDK 预加载失败:', error),
  )
  for (const path of CLASSIC_SCRIPTS)
    await loadScriptSequentially(new URL(path, window.location.href).href)
  loginFoundationRuntimeReady = true
}
