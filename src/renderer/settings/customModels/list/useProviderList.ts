/*
 * Reads the list of services from the host and keeps the last good answer in `snapshot`. `load`
 * starts a reading or joins the one under way; `readWhenReady` repeats the request while the
 * runtime is starting, and `read` publishes the result or a translated failure. Disposal ends the
 * waiting.
 */
import { onScopeDispose, ref, shallowRef } from 'vue'
import type { CustomProviderSnapshot } from '../../../../shared/hostServices'
import { t } from '../../../i18n'
import { failureReason } from '../failureReason'

const RETRY_MS = 1000
const STARTUP_TIMEOUT_RETRIES = 2

// The host tells its failures apart by their texts alone.
const NOT_READY = /zuv.*(尚未完成握手|尚未初始化|正在初始化)|ZUV_RUNTIME_NOT_READY/is
const STARTUP_TIMEOUT = /启动超时/
const RUNTIME_MISSING = /本地运行时不可用|运行时未安装|运行时版本不匹配/
const KEYS_UNREADABLE = /凭据损坏或无法解密/

/**
 * Gives the last part of a translation key, which `read` completes.
 */
function textFor(reason: string): string {
  if (RUNTIME_MISSING.test(reason)) return 'runtimeMissing'
  return KEYS_UNREADABLE.test(reason) ? 'keysUnreadable' : 'loadFailed'
}

/** The model services as the host lists them; waits while the runtime that keeps them starts. */
export function useProviderList(onLoaded: (snapshot: CustomProviderSnapshot) => void) {
  /** Of the last reading that succeeded. */
  const snapshot = shallowRef<CustomProviderSnapshot>()
  const isLoading = ref(false)
  const waitingForRuntime = ref(false)
  const loadFailure = ref('')
  let running: Promise<void> | undefined
  let endPause = () => {}
  let isDisposed = false

  const pause = () =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, RETRY_MS)
      // Resolves as well as clearing the timer: otherwise `readWhenReady` would hang in its pause
      // forever instead of seeing `isDisposed`.
      endPause = () => {
        clearTimeout(timer)
        resolve()
      }
    })

  async function readWhenReady(): Promise<CustomProviderSnapshot | undefined> {
    for (let timeouts = 0; !isDisposed;)
      try {
        return await window.api.sandbox.listCustomProviders()
      } catch (error) {
        const reason = failureReason(error)
        // Only timeouts are counted: two are retried and the third is thrown. A runtime that
        // reports it isn't ready yet is asked again without limit.
        if (STARTUP_TIMEOUT.test(reason)) timeouts++
        else if (!NOT_READY.test(reason)) throw error
        if (timeouts > STARTUP_TIMEOUT_RETRIES) throw error
        waitingForRuntime.value = true
        await pause()
      }
  }

  async function read(): Promise<void> {
    isLoading.value = true
    loadFailure.value = ''
    try {
      const answer = await readWhenReady()
      // There is no answer when disposal ended the loop; one that arrives after disposal is
      // dropped.
      if (!answer || isDisposed) return
      snapshot.value = answer
      onLoaded(answer)
    } catch (error) {
      const reason = failureReason(error)
      loadFailure.value = t(`settings.model.${textFor(reason)}`, { reason })
    } finally {
      isLoading.value = false
      waitingForRuntime.value = false
      // Lets the next `load` read anew instead of getting this finished promise.
      running = undefined
    }
  }

  onScopeDispose(() => {
    isDisposed = true
    endPause()
  })
  return {
    snapshot,
    isLoading,
    waitingForRuntime,
    loadFailure,
    /** While the list is being read, everybody waits for the same answer. */
    load: (): Promise<void> => (running ??= read()),
  }
}

export type ProviderList = ReturnType<typeof useProviderList>
