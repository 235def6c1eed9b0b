/*
 * Keeps the dialog's visibility in a ref and mirrors changes on window, where a setter and a
 * getter stand while the component is mounted. Mounting also starts to load the login SDKs, and a
 * failure there is only logged.
 */
import { onMounted, onUnmounted, ref } from 'vue'
import { ensureLegacyLoginSdks } from '../../classic/loader/loginSdks'

/** Shows and hides the dialog for whoever asks through the window's hooks. */
export function useLoginDialog(onChange: (visible: boolean) => void) {
  const visible = ref(false)

  function setVisible(value: boolean): void {
    visible.value = value
    window.__qfLoginDialogVisible = value
    onChange(value)
  }

  onMounted(() => {
    window.__qfSetLoginDialogVisible = setVisible
    window.__qfGetLoginDialogVisible = () => visible.value
    // Takes over a value left on window before mounting; onChange is not called for it.
    if (typeof window.__qfLoginDialogVisible === 'boolean')
      visible.value = window.__qfLoginDialogVisible
    ensureLegacyLoginSdks().catch((error) =>
      console.warn('[LoginDialog] 登录 SDK 预加载失败:', error),
    )
  })
  onUnmounted(() => {
    // A setter that another instance has since put here must stay.
    if (window.__qfSetLoginDialogVisible === setVisible) delete window.__qfSetLoginDialogVisible
    delete window.__qfGetLoginDialogVisible
  })
  return { visible, setVisible }
}
