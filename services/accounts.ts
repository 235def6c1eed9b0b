import { randomBytes } from 'node:crypto'
import type { RoleItem } from '../src/shared/auth'
import { ANONYMOUS_TOKEN_PREFIX } from '../src/shared/constants'
import type { ServiceContext } from './context'
import { createStore } from './store'

export const SCHOOL = { code: '1001', id: '1', name: '示范设计学院' }
const OTHER_SCHOOL = { code: '2002', id: '2', name: '外校' }

interface Account {
  id: string
  name: string
}

interface AccountData {
  /** By phone number or e-mail address. */
  accounts: Record<string, Account>
  /** Token to identity. */
  tokens: Record<string, { userId: string; name: string; roleId: number }>
}

export interface Identity extends RoleItem {
  UserId: string
}

const nameOf = (contact: string) =>
  contact.includes('@') ? contact.split('@')[0]! : `用户${contact.slice(-4)}`

/** Whoever signs in gets an account; it is the same one the next time. */
export function createAccounts({ dataDir, faults }: ServiceContext) {
  const store = createStore<AccountData>(dataDir, 'accounts', { accounts: {}, tokens: {} })

  const identity = (account: Account, role: 'teacher' | 'student', school = SCHOOL): Identity => ({
    CorpCode: school.code,
    UserId: account.id + (role === 'student' ? 's' : '') + (school === SCHOOL ? '' : 'x'),
    UserName: account.name,
    SchoolName: school.name,
    RoleId: role === 'teacher' ? 2 : 3,
    UserLabel: role,
  })

  return {
    identitiesOf(contact: string): Identity[] {
      const known = store.get().accounts[contact]
      const account =
        known ??
        store.change(({ accounts }) => {
          const id = String(10_001 + Object.keys(accounts).length)
          return (accounts[contact] = { id, name: nameOf(contact) })
        })
      if (faults.current.otherSchoolOnly) return [identity(account, 'teacher', OTHER_SCHOOL)]
      if (!faults.current.severalIdentities) return [identity(account, 'teacher')]
      return [
        identity(account, 'teacher'),
        identity(account, 'student'),
        identity(account, 'teacher', OTHER_SCHOOL),
      ]
    },

    issueToken(chosen: Identity): string {
      const token = randomBytes(24).toString('hex')
      const { UserId: userId, UserName: name, RoleId: roleId } = chosen
      store.change(({ tokens }) => (tokens[token] = { userId, name, roleId }))
      return token
    },

    /** Undefined for a token that is unknown, anonymous or expired. */
    userOf(token: string | undefined) {
      if (!token || token.startsWith(ANONYMOUS_TOKEN_PREFIX) || faults.current.expireTokens)
        return undefined
      return store.get().tokens[token]
    },
  }
}

export type Accounts = ReturnType<typeof createAccounts>
