/**
 * Keeps a replaceable pair of async readers for the auth token and the enterprise id, which give
 * empty strings until setSandboxAuthConfig is called.
 */
interface SandboxAuthConfig {
  getToken(): Promise<string>
  getEnterpriseId(): Promise<string>
}

let readers: SandboxAuthConfig = { getToken: async () => '', getEnterpriseId: async () => '' }

export function setSandboxAuthConfig(next: SandboxAuthConfig): void {
  readers = next
}

/**
 * Looks the readers up at each call, so a replacement takes effect at once.
 */
export const getAuthToken = () => readers.getToken()
export const getAuthEnterpriseId = () => readers.getEnterpriseId()
