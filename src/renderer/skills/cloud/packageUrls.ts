const STORAGE_KEY = 'corvale:skill-package-urls'
/** A little less than the signature of an address holds. */
const URL_TTL_MS = 110 * 60_000

interface StoredUrl {
  url: string
  expiresAt: number
}

function readCache(): Record<string, Partial<StoredUrl> | undefined> {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '')
    return stored && typeof stored === 'object' ? { ...stored } : {}
  } catch {
    return {}
  }
}

function writeCache(slug: string, entry: StoredUrl | undefined): void {
  sessionStorage.setItem(STORAGE_KEY, JSON.stringify({ ...readCache(), [slug]: entry }))
}

/** Where the package lies that this page uploaded for a skill of this machine. */
export function getCachedSkillPackageUrl(slug: string): string | undefined {
  const { url, expiresAt = 0 } = readCache()[slug] ?? {}
  return expiresAt > Date.now() ? url : undefined
}

export const rememberSkillPackageUrl = (slug: string, url: string): void =>
  writeCache(slug, { url, expiresAt: Date.now() + URL_TTL_MS })

/** For a skill that is no longer what was uploaded. */
export const clearCachedSkillPackageUrl = (slug: string): void => writeCache(slug, undefined)

/** They lie in the storage of the account that leaves. */
export const forgetSkillPackageUrls = (): void => sessionStorage.removeItem(STORAGE_KEY)
