const parts = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0)

/** Positive when the first version is the newer one, 0 when they are equal. */
export function compareVersion(first: string, second: string): number {
  const [a, b] = [parts(first), parts(second)]
  for (let index = 0; index < Math.max(a.length, b.length); index++) {
    const difference = (a[index] ?? 0) - (b[index] ?? 0)
    if (difference !== 0) return difference
  }
  return 0
}

/** Whoever skipped a version skipped the older ones too. */
export const isDismissedVersion = (latest: string, dismissed: string | null): boolean =>
  Boolean(latest && dismissed) && (latest === dismissed || compareVersion(latest, dismissed!) < 0)

export function deriveFilename(url: string, version: string): string {
  const name = URL.canParse(url) ? new URL(url).pathname.split('/').at(-1) : ''
  return name || `Corvale-${version}.dmg`
}
