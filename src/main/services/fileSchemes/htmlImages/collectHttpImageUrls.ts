const VALUE = String.raw`\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"']+))`

const PATTERNS = [
  new RegExp(String.raw`<(?:img|source)\b[^>]*\bsrc${VALUE}`, 'gi'),
  new RegExp(String.raw`<video\b[^>]*\bposter${VALUE}`, 'gi'),
  /url\(\s*(?:"([^"]*)"|'([^']*)'|([^)"']*))\s*\)/gi,
]

/** The remote pictures that a web page names, each once. */
export function collectHttpImageUrls(html: string): string[] {
  const found = PATTERNS.flatMap((pattern) =>
    [...html.matchAll(pattern)].map(([, double, single, bare]) =>
      (double ?? single ?? bare ?? '').trim(),
    ),
  )
  return [...new Set(found.filter((url) => /^https?:\/\//i.test(url)))]
}
