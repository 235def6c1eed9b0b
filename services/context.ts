import type { FaultSwitches } from './faults'

/** What every service of this process shares. */
export interface ServiceContext {
  dataDir: string
  faults: FaultSwitches
  /** Base address, known once the server listens. */
  origin(): string
  /** A line for whoever runs the services. */
  say(line: string): void
  /** A SearXNG instance, which finds what agents search for. */
  searchUrl?: string
}
