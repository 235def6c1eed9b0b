/** By the sign and the characters on both its sides. */
const NEXT_RE = /^(?:.\$\d|\s\$[A-Za-z_(]|[\u3000-\u9FFF\uFF00-\uFFEF]\$[A-Za-z_]|.\$\{)/s

/**
 * Whether the dollar sign there closes no formula, but begins another amount or name: "$5 or $6",
 * "$a = $b", "$id和$name", "${name}和${value}".
 */
export const beginsNext = (text: string, sign: number): boolean =>
  NEXT_RE.test(text.slice(sign - 1, sign + 2))
