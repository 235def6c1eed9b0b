import type { ShellWindow } from '../../../shell'

export interface SkillServiceConfig {
  /** The backend, which knows where packages lie. */
  apiUrl: string
  /** Packages that come with the program stand in its folder `skills`. */
  expertsResourcesRoot: string
  /** Hears when presets have arrived. */
  getMainWindow: () => ShellWindow | undefined
  /** Hosts of the marketplace, whose skills are marked as such. */
  marketHosts: readonly string[]
}

let config: SkillServiceConfig = {
  apiUrl: '',
  expertsResourcesRoot: '',
  getMainWindow: () => undefined,
  marketHosts: [],
}

export function setSkillServiceConfig(fields: Partial<SkillServiceConfig>): void {
  config = { ...config, ...fields }
}

export const getSkillServiceConfig = () => config
