/** Diagnostic switches of `debug-flags.json`. */
export interface DebugFlags {
  devTools: boolean
  /** Debug-log scopes of the page; empty when off. */
  crvDebug: string
  chatReplayDiag: boolean
  /** Where the switches are read from. */
  configPath: string
}
