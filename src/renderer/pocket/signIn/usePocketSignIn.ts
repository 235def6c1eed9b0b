import { onScopeDispose, ref } from 'vue'
import { wait } from '../../../shared/wait'
import { t } from '../../i18n'
import { reportBusiness } from '../../reporting/bizTracker'
import { showToast } from '../../ui'
import { saveInspirationToken } from '../backend/inspirationToken'
import { checkScanCode, exchangeTokenByCode, fetchScanState, getUnlimitedQRCode } from './gateway'

const SCAN_POLL_MS = 2000
const SCAN_POLL_TIMEOUT_MS = 5 * 60 * 1000

export type SignInState = 'loading' | 'waiting' | 'expired' | 'consumed' | 'failed'

/** Shows a code, and waits until somebody has scanned it. It ends with whoever uses it. */
export function usePocketSignIn(onSignedIn: (token: string) => void) {
  const state = ref<SignInState>('loading')
  /** Empty when the gateway sent no picture. */
  const qrCode = ref('')
  /** What an earlier attempt still brings is dropped. */
  let attempt = 0

  /** The code with which the scan ended; undefined when it ended without one. */
  async function waitForScan(scanState: string, isCurrent: () => boolean) {
    const began = Date.now()
    while (isCurrent()) {
      if (Date.now() - began > SCAN_POLL_TIMEOUT_MS) return void (state.value = 'expired')
      const action = await checkScanCode(scanState).catch((error: unknown) => {
        console.warn('[inspiration-auth]', error)
        return 'pending' as const
      })
      if (!isCurrent()) return undefined
      if (typeof action === 'object') return action.code
      if (action !== 'pending') return void (state.value = action)
      await wait(SCAN_POLL_MS)
    }
    return undefined
  }

  async function signIn(isCurrent: () => boolean): Promise<void> {
    const scanState = await fetchScanState()
    const picture = isCurrent() && (await getUnlimitedQRCode(scanState))
    if (!isCurrent()) return
    qrCode.value = picture || ''
    state.value = 'waiting'
    const code = await waitForScan(scanState, isCurrent)
    const token = code && (await exchangeTokenByCode(code))
    if (!token || !isCurrent()) return
    if (!(await saveInspirationToken(token))) throw new Error('The token could not be stored')
    reportBusiness({ name: 'inspiration_bind', status: 'success' })
    showToast(t('inspiration.pocket.authSuccess'), 'success')
    if (isCurrent()) onSignedIn(token)
  }

  async function startInspirationAuth(): Promise<void> {
    const own = ++attempt
    const isCurrent = () => own === attempt
    state.value = 'loading'
    qrCode.value = ''
    try {
      await signIn(isCurrent)
    } catch (error) {
      console.error('[inspiration-auth]', error)
      if (!isCurrent()) return
      state.value = 'failed'
      showToast(t('inspiration.pocket.qrFailed'), 'error')
    }
  }

  /** What the gateway sent can't be drawn, such as the reason why there is no code. */
  function onBrokenCode(): void {
    attempt++
    qrCode.value = ''
    state.value = 'failed'
  }

  void startInspirationAuth()
  onScopeDispose(() => void attempt++)
  return { state, qrCode, startInspirationAuth, onBrokenCode }
}
