import type { RoleItem } from '../auth'

/** What the captcha gives to whoever has passed it. */
export interface CaptchaProof {
  Ticket: string
  Randstr: string
}

export interface TokenReply {
  Token: string
  RoleList?: RoleItem[]
  [field: string]: unknown
}

/** Nothing is stored until one of several identities is chosen. */
export interface IdentityChoice {
  LoginTicket: string
  RoleList: RoleItem[]
}

export type LoginResult = TokenReply | IdentityChoice

export interface RoleRequest {
  LoginTicket: string
  UserId: string | number
  RoleInfo?: RoleItem
}

/** `set`, `remove` and `clear` tell whether the change was kept; a failed sign-in rejects. */
export interface AuthService {
  get: (key: string) => Promise<unknown>
  set: (key: string, value: unknown) => Promise<boolean>
  remove: (key: string) => Promise<boolean>
  clear: () => Promise<boolean>
  getPhoneCode: (request: CaptchaProof & { Phone: string; Source?: number }) => Promise<unknown>
  getEmailCode: (request: CaptchaProof & { Email: string }) => Promise<unknown>
  phoneLogin: (request: {
    Phone: string
    PhoneCode: string
    Source?: number
  }) => Promise<LoginResult>
  emailLogin: (request: { Email: string; EmailCode: string }) => Promise<LoginResult>
  switchRole: (request: RoleRequest) => Promise<TokenReply>
}
