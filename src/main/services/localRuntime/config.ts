import { publicModelNetwork } from '../models/modelNetwork'
import type { ModelNetwork } from '../models/modelNetwork'

export interface LocalRuntimeConfig {
  /** Of the backend, which searches the web for agents. */
  apiUrl: string
  /** Holds what the program adds to the runtime. */
  pluginFolder: string
  modelNetwork: ModelNetwork
}

let config: LocalRuntimeConfig = {
  apiUrl: '',
  pluginFolder: '',
  modelNetwork: publicModelNetwork,
}

export const localRuntimeConfig = () => config

export function applyLocalRuntimeConfig(fields: LocalRuntimeConfig): void {
  config = fields
}
