/**
 * What the services can be told to do wrong, each for testing how the program takes it.
 * A number counts how often it happens; true holds until it is taken back.
 */
export interface Faults {
  /** Every request waits this long before it is answered. */
  delayMs?: number
  /** The next requests end with this status, and with a web page if it is 200; some are carried out all the same, and only their answers get lost. */
  status?: { path: string; status: number; times: number; isCarriedOut?: boolean }
  /** The gateway refuses codes and sign-ins with this text. */
  refuseSignIn?: string
  /** An account has several identities in the school. */
  severalIdentities?: boolean
  /** Its sign-in doesn't ask which one, and so doesn't tell. */
  unaskedIdentity?: boolean
  /** No identity belongs to the configured school. */
  otherSchoolOnly?: boolean
  /** Every token of a signed-in user is refused. */
  expireTokens?: boolean
  captchaFails?: boolean
  /** JSON-RPC error for the next session request: -32603, -32006 or any other. */
  sessionError?: { code: number; message: string; times: number }
  promptConnectionLost?: number
  promptNotFound?: number
  /** The agent takes the next prompts, and the replies end with this status; 0 breaks the connection. */
  promptReply?: { status: number; times: number }
  /** The event stream is cut after this many notifications of a turn. */
  cutStreamAfter?: number
  /** It falls silent then, without being closed. */
  stallStreamAfter?: number
  /** The agent's signs of life on new event streams, in place of one every 15 s. */
  aliveEveryMs?: number
  streamStatus?: { status: number; times: number }
  repeatHistory?: boolean
  /** Conversations come without their data address. */
  noDataEndpoint?: number
  /** Each folder of a sandbox takes this long to be listed. */
  listingMs?: number
  fileStatus?: { status: number; times: number }
  checkpointsUnsupported?: boolean
  /** The market lists this many skills, most of which it doesn't have. */
  marketSize?: number
  /** The pocket holds this many pictures, the same ones over and over. */
  pocketSize?: number
  /** What becomes of every code that opens a pocket. */
  scanStatus?: 'expired' | 'consumed'
  /** The pocket's tokens are refused; that of the user is not. */
  refusePocketToken?: boolean
  /** Skills are told as delivered, and their folders come this much later. */
  skillsLandLateMs?: number
  /** The backend has no package of this skill. */
  skipSkill?: string
  /** The next updates of a sandbox end with this status: 2 failed, 3 nothing to do. */
  applyStatus?: { status: 2 | 3; times: number }
  /** A skill's folder is named "My_Skill" in place of "my-skill". */
  oddSkillFolders?: boolean
  /** This skill's folder can't be removed from a sandbox. */
  stuckSkill?: string
  /** The addresses of skill packages have run out as soon as they are handed out. */
  expiredPackages?: number
  /** What comes from a package's address is no zip. */
  brokenPackages?: number
  /** The signatures of uploaded files have run out as soon as they are handed out. */
  expiredAddresses?: number
  /** Whoever has another version of the program is offered this one. */
  update?: { version: string; notes?: string; isForced?: boolean }
  /** Its package comes in 40 pieces, this long after each other. */
  slowUpdateMs?: number
  /** Nobody says how large it is. */
  unsizedUpdate?: boolean
  /** The next downloads of it break off half-way. */
  cutUpdates?: number
  /** The next lessons aren't kept, and answered without an id. */
  lessonsWithoutId?: number
}

export function createFaults() {
  const faults: Faults = {}
  return {
    current: faults,
    set: (changes: Faults) => void Object.assign(faults, changes),
    reset(): void {
      for (const key of Object.keys(faults)) delete faults[key as keyof Faults]
    },
    /** Uses up one occurrence of a counted fault. */
    take<K extends keyof Faults>(key: K): Faults[K] | undefined {
      const value = faults[key]
      if (value === undefined) return undefined
      if (typeof value === 'number') {
        if (value <= 0) return undefined
        ;(faults as Record<string, unknown>)[key] = value - 1
        return value
      }
      if (typeof value === 'object' && 'times' in value) {
        if (value.times <= 0) return undefined
        value.times--
      }
      return value
    },
  }
}

export type FaultSwitches = ReturnType<typeof createFaults>
