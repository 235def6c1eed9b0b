import type { InitSessionParams } from './sessions'

export interface CheckpointVersion {
  checkpointId: string
  createdAt: string
  description: string
  type: string
}

export interface CheckpointList {
  versions: CheckpointVersion[]
  unsupported: boolean
}

export interface RecreateRequest {
  sandboxId: string
  checkpointId?: string
  /** What the page holds for the task; it connects the session again. */
  init: InitSessionParams
}

export interface RecreateOutcome {
  /** RECREATED: a fresh sandbox was made instead, and its files are empty. */
  action: 'RESTORED' | 'RECREATED'
  restoredAt: string
  checkpointCreatedAt: string
  skillsLost: boolean
  message: string
  links: {
    sandboxId: string
    runtimeId: string
    sessionId: string
    link: string
    token: string
    e2bDataEndpoint: string
    clusterDomainSuffix: string
    boxUrl: string
    expireAt: number
  }
}
