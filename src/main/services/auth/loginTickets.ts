import type { RoleItem } from '../../../shared/auth'

const LOGIN_TICKET_TTL_MS = 300_000

interface PendingChoice {
  state: string
  roles: RoleItem[]
}

/** Sign-ins that wait for the user to choose an identity. */
const pending = new Map<string, PendingChoice>()

export function rememberLoginState(ticket: string, choice: PendingChoice): void {
  pending.set(ticket, choice)
  setTimeout(() => pending.delete(ticket), LOGIN_TICKET_TTL_MS).unref()
}

export const pendingChoice = (ticket: string) => pending.get(ticket)

export const forgetLoginState = (ticket: string) => void pending.delete(ticket)
