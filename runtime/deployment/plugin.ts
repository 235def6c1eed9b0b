import type { SearchProvider } from '../../src/shared/webSearch'

/** What a plug-in can give to the runtime. */
export interface PluginContext {
  /** The web tool asks this one. */
  provideSearch(provider: SearchProvider): void
  /** The keys of the user's own models by their references, each time that they change. */
  provideCredentials(values: Record<string, string>): void
}

/** A plug-in is a module whose default export takes the context once. */
export type Plugin = (context: PluginContext) => void
