import type { ExpertProfile } from '../../src/shared/localRuntime'
import type { SearchProvider } from '../../src/shared/webSearch'

export type FindExpert = (sessionId: string) => ExpertProfile | undefined

/** What a plug-in can give to the runtime. */
export interface PluginContext {
  /** The web tool asks this one. */
  provideSearch(provider: SearchProvider): void
  /** The keys of the user's own models by their references, each time that they change. */
  provideCredentials(values: Record<string, string>): void
  /** Asked with each prompt who speaks in a session. */
  provideExperts(find: FindExpert): void
}

/** A plug-in is a module whose default export takes the context once. */
export type Plugin = (context: PluginContext) => void
