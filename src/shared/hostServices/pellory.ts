import type { Outcome } from './outcome'

export interface PelloryConnectRequest {
  /** The company in the knowledge base to connect for. */
  companyFrom?: string
  /** How long the user may take to decide. */
  timeoutMs?: number
}

export interface PelloryStatus {
  connected: boolean
  companyFrom?: string
  scope?: string
  /** In ms. */
  expiresAt?: number
  /** Whether agents of this machine find the knowledge base. */
  enabled?: boolean
}

export type PelloryConnectResult =
  (PelloryStatus & { success: true }) | { success: false; error: string }

/** Lets agents of this machine into the user's knowledge base. */
export interface PelloryService {
  connect: (request?: PelloryConnectRequest) => Promise<PelloryConnectResult>
  disconnect: () => Promise<Outcome>
  getStatus: () => Promise<PelloryStatus>
  setEnabled: (request: { enabled: boolean }) => Promise<Outcome & { enabled?: boolean }>
}
