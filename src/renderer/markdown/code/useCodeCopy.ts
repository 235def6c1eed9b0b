import { useTimeoutFn } from '@vueuse/core'
import { ref } from 'vue'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { copyToClipboard } from '../copyToClipboard'

const COPIED_MS = 2000

export function useCodeCopy(readCode: () => string) {
  const isCopied = ref(false)
  const { start } = useTimeoutFn(() => (isCopied.value = false), COPIED_MS, { immediate: false })

  async function copy(): Promise<void> {
    try {
      await copyToClipboard(readCode(), t('chat.message.copySuccess'))
      isCopied.value = true
      start()
    } catch (error) {
      console.warn('[TextBlock] copy failed:', error)
      showToast(t('chat.message.copyFailed'), 'error')
    }
  }
  return { isCopied, copy }
}
