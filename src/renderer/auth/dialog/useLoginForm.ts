/*
 * Holds the state of the sign-in form and runs its two asynchronous paths: sending a code, through
 * captcha, countdown and request, and signing in, through agreement, request, choice of identity
 * and success step. What the user is asked on the way comes in as steps, and what differs between
 * phone and email comes from LOGIN_WAYS. Both paths note the round they began in and compare it
 * after waiting, so an old attempt leaves the state of a form that has started over alone.
 */
import { computed, reactive, ref } from 'vue'
import type { RoleItem } from '../../../shared/auth'
import type { CaptchaProof } from '../../../shared/hostServices'
import { loginErrorText } from './loginErrorText'
import { LOGIN_WAYS } from './loginWays'
import type { LoginReply, LoginType } from './loginWays'
import { useCountdown } from './useCountdown'

export interface LoginFormSteps {
  t(key: string): string
  showCaptcha(): Promise<CaptchaProof>
  confirmAgreement(): Promise<boolean>
  /** Undefined when the user leaves without a choice. */
  chooseRole(roles: RoleItem[]): Promise<RoleItem | undefined>
  handleLoginSuccess(): Promise<void>
}

/**
 * loginType and privacyAccepted are not in here, so both survive startOver.
 */
const EMPTY = { phone: '', email: '', code: '' }

/** The form's state and what its buttons do. */
export function useLoginForm(steps: LoginFormSteps) {
  const form = reactive({ loginType: 'phone' as LoginType, ...EMPTY, privacyAccepted: false })
  const loginLoading = ref(false)
  const loginError = ref('')
  /** The code was accepted, but the user's record can't be had yet. */
  const isUserPending = ref(false)
  const { countDown, startCountDown, clearCountDown } = useCountdown()
  /** Changes whenever the form starts over; what an earlier attempt still brings is then ignored. */
  let round = 0

  // way and account read the form on each call and so follow a switch of the login type.
  const way = () => LOGIN_WAYS[form.loginType]
  const account = () => form[form.loginType].trim()
  const canSubmit = computed(
    () => !loginLoading.value && way().isValid(account()) && form.code.trim() !== '',
  )

  function startOver(): void {
    round++
    Object.assign(form, EMPTY)
    loginError.value = ''
    loginLoading.value = false
    isUserPending.value = false
    clearCountDown()
  }

  function switchLoginType(type: LoginType): void {
    if (type === form.loginType) return
    // Raises the round and stops the countdown, so an attempt for the former type can't show its
    // error under the new one.
    startOver()
    form.loginType = type
  }

  function requireWay(): void {
    if (!way().isOffered()) throw new Error(steps.t('login.errors.emailServiceUnavailable'))
  }

  async function handleSendCode(): Promise<void> {
    if (countDown.value > 0 || loginLoading.value) return
    // Taken before the captcha, so edits made while it is open don't change where the code goes.
    // The way's functions are called detached here and must not rely on this.
    const [target, { isValid, invalidKey, sendCode }] = [account(), way()]
    if (!isValid(target)) {
      loginError.value = steps.t(invalidKey)
      return
    }
    const own = round
    loginError.value = ''
    try {
      requireWay()
      const proof = await steps.showCaptcha()
      if (own !== round) return
      // Starts before the request, so a second press returns early while the first is still under
      // way.
      startCountDown()
      await sendCode(target, proof)
    } catch (error) {
      console.error('[LoginDialog] sendCode error:', error)
      // The countdown may by now belong to a newer round and must not be cleared by this failure.
      if (own !== round) return
      clearCountDown()
      loginError.value = loginErrorText(error, 'login.errors.sendCodeFailed', steps.t)
    }
  }

  /** False when the account has several identities and the user chose none. */
  async function settleIdentity({ LoginTicket, RoleList = [] }: LoginReply): Promise<boolean> {
    if (!LoginTicket) return true
    const role = await steps.chooseRole(RoleList)
    if (!role) return false
    await window.api.switchRole({ LoginTicket, UserId: role.UserId, RoleInfo: { ...role } })
    return true
  }

  async function handleLogin(): Promise<void> {
    if (!canSubmit.value) return
    const own = round
    if (!form.privacyAccepted) {
      // A refusal, or a form that started over during the question, ends the attempt before the
      // listener is added or loading is set.
      if (!(await steps.confirmAgreement()) || own !== round) return
      form.privacyAccepted = true
    }
    const showPending = () => {
      if (own === round) isUserPending.value = true
    }
    // The finally block passes the same function to off, so each attempt takes away its own
    // listener.
    window.api.events.on('auth:userPending', showPending)
    let fallbackKey = 'login.errors.loginFailed'
    loginLoading.value = true
    loginError.value = ''
    try {
      requireWay()
      const reply = await way().logIn(account(), form.code.trim())
      // Whoever closed the dialog meanwhile is not asked for an identity.
      if (own !== round && reply?.LoginTicket) return
      // From here on, an error without a text of its own is told as a failed switch of identity.
      fallbackKey = 'login.errors.switchRoleFailed'
      // An empty reply counts as one without a ticket and goes straight on to the success step.
      if (await settleIdentity(reply ?? {})) await steps.handleLoginSuccess()
    } catch (error) {
      if (own === round) loginError.value = loginErrorText(error, fallbackKey, steps.t)
    } finally {
      window.api.events.off('auth:userPending', showPending)
      // For an older round startOver has already reset both, and a newer attempt may be loading
      // now.
      if (own === round) loginLoading.value = isUserPending.value = false
    }
  }

  return {
    form,
    loginLoading,
    loginError,
    isUserPending,
    countDown,
    canSubmit,
    startOver,
    switchLoginType,
    handleSendCode,
    handleLogin,
  }
}

export type LoginForm = ReturnType<typeof useLoginForm>
