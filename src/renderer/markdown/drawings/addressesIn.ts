const URL_RE = /url\(\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|([^"')\s]*))/gi

/** The addresses that the value of a style names, as the browser writes it or as it stands in a file. */
export const addressesIn = (value: string): string[] =>
  Array.from(value.matchAll(URL_RE), ([, double, single, bare]) =>
    (double ?? single ?? bare ?? '').replace(/\\(.)/gs, '$1'),
  )
