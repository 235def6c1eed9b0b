import { ensureLegacyLoginSdks } from './loginSdks'
import { loadScriptSequentially } from './scriptLoader'

/** Later scripts use what earlier ones publish. */
const LEGACY_BASE_UTILS = [
  'shared/utils/helpers',
  'shared/utils/toast',
  'shared/utils/confirmDialog',
  'shared/utils/eventBus',
  'shared/utils/auth',
  'shared/utils/userScopedStorage',
  'shared/utils/qfApi',
  'shared/utils/expertConfigCache',
  'shared/utils/expertApi',
  'shared/utils/expertSkillSync',
  'shared/utils/expertSkills',
  'shared/utils/skillPrepareDialog',
  'shared/utils/taskStore',
  'shared/utils/draftStore',
]
const LEGACY_LOGIN_FOUNDATION_MODULES = ['shared/components/updateChecker']

let loginFoundationRuntimeReady = false

const resolveLegacyScriptUrl = (path: string) =>
  new URL(`../../dist/renderer/${path}.js`, window.location.href).href

/** Fetches all at once, so that running them in their order doesn't wait for each. */
function preload(urls: string[]): void {
  for (const href of urls) {
    const link = document.createElement('link')
    document.head.append(Object.assign(link, { rel: 'preload', as: 'script', href }))
  }
}

async function loadLegacyScripts(paths: string[]): Promise<void> {
  const urls = paths.map(resolveLegacyScriptUrl)
  preload(urls)
  for (const url of urls) await loadScriptSequentially(url)
}

/** Loads the classic scripts one after the other; the first failure leaves the rest out. */
export async function ensureLegacyLoginFoundationRuntime(): Promise<void> {
  if (loginFoundationRuntimeReady) return
  ensureLegacyLoginSdks().catch((error) =>
    console.warn('[LegacyRuntime] 登录 SDK 预加载失败:', error),
  )
  await loadLegacyScripts([...LEGACY_BASE_UTILS, ...LEGACY_LOGIN_FOUNDATION_MODULES])
  loginFoundationRuntimeReady = true
}
