import type { RoleItem } from '../../../shared/auth'
import type { CaptchaProof } from '../../../shared/hostServices'
import { isValidEmail, isValidPhone } from './account'

export type LoginType = 'phone' | 'email'

export interface LoginReply {
  /** Present when the account has several identities; nothing is stored until one is chosen. */
  LoginTicket?: string
  RoleList?: RoleItem[]
}

interface LoginWay {
  isValid(account: string): boolean
  invalidKey: string
  /** False when the host is older than the page and lacks this way. */
  isOffered(): boolean
  sendCode(account: string, proof: CaptchaProof): Promise<unknown>
  logIn(account: string, code: string): Promise<LoginReply>
}

const SOURCE = 30

export const LOGIN_WAYS: Record<LoginType, LoginWay> = {
  phone: {
    isValid: isValidPhone,
    invalidKey: 'login.errors.invalidPhone',
    isOffered: () => true,
    sendCode: (Phone, proof) => window.api.getPhoneCode({ Phone, ...proof, Source: SOURCE }),
    logIn: (Phone, PhoneCode) => window.api.phoneLogin({ Phone, PhoneCode, Source: SOURCE }),
  },
  email: {
    isValid: isValidEmail,
    invalidKey: 'login.errors.invalidEmail',
    isOffered: () => 'getEmailCode' in window.api && 'emailLogin' in window.api,
    sendCode: (Email, proof) => window.api.getEmailCode({ Email, ...proof }),
    logIn: (Email, EmailCode) => window.api.emailLogin({ Email, EmailCode }),
  },
}
