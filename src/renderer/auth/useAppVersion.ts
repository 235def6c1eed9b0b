import { ref } from 'vue'

/** The version line of the sign-in screens; it stays away when the host can't tell. */
export function useAppVersion(owner: string) {
  const appVersion = ref('')
  const isTestEnv = ref(false)

  async function loadAppVersion(): Promise<void> {
    try {
      const info = await window.api?.getDeviceInfo?.()
      appVersion.value = info?.appVersion || ''
      isTestEnv.value = info?.env === 'test'
    } catch (error) {
      console.error(`[${owner}] loadAppVersion failed:`, error)
    }
  }
  return { appVersion, isTestEnv, loadAppVersion }
}
