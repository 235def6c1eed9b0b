import { until } from '@vueuse/core'
import { createApp } from 'vue'
import { messageOf } from '../../shared/messageOf'
import { installLlmChannelConsole } from '../canvasChat/courseBridge/llmChannel'
import { ensureLegacyLoginFoundationRuntime } from '../classic/loader/loginFoundationRuntime'
import { loadMarketGuideUrl } from '../conversation/prompts/skillInstallGuide'
import App from './App.vue'
import { releaseOnAccountChange } from './releaseOnAccountChange'
import { useUserStore } from '../account/useUserStore'
import { i18n } from '../i18n'
import { restoreTaskLists } from '../tasks/taskListCopy'
import { installLegacyCompat } from './compat/installLegacyCompat'
import { syncSceneSkillsOnReady } from './compat/sceneSkills'
import { hideBrowserMenu } from './hideBrowserMenu'
import { ignoreHeldEnter } from './ignoreHeldEnter'
import { installWindowStateAdaptive } from './installWindowStateAdaptive'
import { installAppErrorHandlers } from '../reporting/installAppErrorHandlers'
import { installGlobalErrorReporting } from '../reporting/installGlobalErrorReporting'
import { pageNamed } from './pages'
import { pinia } from '../account/pinia'
import { router } from './router'
import { showHostWarnings } from './showHostWarnings'

/** The page works without any of these, if less well. */
async function attempt(what: string, step: () => Promise<unknown>): Promise<void> {
  try {
    await step()
  } catch (error) {
    const message = messageOf(error)
    console.warn(`[Main] ${what}失败: ${message}`)
  }
}

/** Whichever the router will choose is fetched meanwhile. */
async function fetchFirstPage(signInKnown: Promise<void>): Promise<void> {
  await signInKnown
  await pageNamed(useUserStore().isLoggedIn ? 'home' : 'login')?.component()
}

async function restoreSignIn(signInKnown: Promise<void>): Promise<void> {
  await signInKnown
  await window.AuthUtils?.hydrateAuthFromStore?.()
  void window.AuthUtils?.refreshUserInfoFromServer?.()
}

function startUpdateChecks(): void {
  void window.checkForUpdate?.(true)
  window.startUpdatePolling?.()
}

function mountApp(): void {
  const app = createApp(App).use(pinia).use(router).use(i18n)
  installAppErrorHandlers(app, router)
  app.mount('#app')
}

/** The order matters: the router's first decision must find the classic scripts and the stored sign-in. */
export async function bootstrap(): Promise<void> {
  installGlobalErrorReporting()
  const signInKnown = installLegacyCompat(router)
  releaseOnAccountChange()
  installWindowStateAdaptive()
  ignoreHeldEnter()
  hideBrowserMenu()
  showHostWarnings()
  installLlmChannelConsole()
  void attempt('预加载首个页面', () => fetchFirstPage(signInKnown))
  const tasksKnown = attempt('恢复任务列表', restoreTaskLists)
  await attempt('加载 legacy 登录基础运行时', ensureLegacyLoginFoundationRuntime)
  await attempt('启动时初始化登录态', () => restoreSignIn(signInKnown))
  syncSceneSkillsOnReady()
  startUpdateChecks()
  void attempt('读取技能市场指南地址', loadMarketGuideUrl)
  await tasksKnown
  mountApp()
  // Whoever signs in first needn't wait for what comes after it.
  await until(() => useUserStore().isLoggedIn).toBe(true)
  requestIdleCallback(() => {
    // The first message then opens its conversation at once.
    void pageNamed('chat')?.component()
    void import('../chat/history/rejoinTasks').then(({ rejoinTasks }) => rejoinTasks())
  })
}
