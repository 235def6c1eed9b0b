/** Where a started runtime is reached, and the token that opens it once. */
export interface ZuvStartupInfo {
  url: string
  origin: string
  token: string
}

const STARTUP_LINE_PATTERN = /^zuv web:\s*(\S+)\s*$/

/** Undefined for every line but the one that tells the address. */
export function parseStartupLine(line: string): ZuvStartupInfo | undefined {
  const [, url] = STARTUP_LINE_PATTERN.exec(line.trim()) ?? []
  if (!url || !URL.canParse(url)) return undefined
  const { origin, searchParams } = new URL(url)
  return { url, origin, token: searchParams.get('token') ?? '' }
}
