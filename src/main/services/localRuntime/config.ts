export interface LocalRuntimeConfig {
  /** Of the backend, which searches the web for agents. */
  apiUrl: string
  /** Holds what the program adds to the runtime. */
  pluginFolder: string
  /** The keys of the user's model services; `onLate` hears when they can be read after all. */
  readKeys(onLate: () => void): Promise<Record<string, string>>
}

let config: LocalRuntimeConfig = { apiUrl: '', pluginFolder: '', readKeys: async () => ({}) }

export const localRuntimeConfig = () => config

export function applyLocalRuntimeConfig(fields: LocalRuntimeConfig): void {
  config = fields
}
