export interface PrepareExpertRequest {
  /** Of the expert's plug-in. */
  slug: string
  name?: string
  /** Ignores what is known and installed. */
  force?: boolean
}

/** What became of bringing an expert to this machine; messages are for the user. */
export type PrepareExpertResult =
  | {
      ok: true
      slug: string
      name: string
      digest: string
      skillCount: number
      agentCount: number
      diagnostics: string[]
      internalNotes?: string[]
    }
  | { ok: false; slug: string; code: string; message: string; diagnostics: string[] }
