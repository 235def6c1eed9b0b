interface VamboServiceConfig {
  /** The backend, which hands out the credentials. */
  apiUrl: string
  /** The storage itself; buckets are folders below it. */
  storageUrl: string
}

let config: VamboServiceConfig = { apiUrl: '', storageUrl: '' }

export function setVamboServiceConfig(next: VamboServiceConfig): void {
  config = next
}

export const getVamboConfig = () => config
