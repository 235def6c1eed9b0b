export interface LocalRuntimeConfig {
  /** Of the backend, which searches the web for agents. */
  apiUrl: string
  /** Holds what the program adds to the runtime. */
  pluginFolder: string
}

let config: LocalRuntimeConfig = { apiUrl: '', pluginFolder: '' }

export const localRuntimeConfig = () => config

export function applyLocalRuntimeConfig(fields: LocalRuntimeConfig): void {
  config = fields
}
