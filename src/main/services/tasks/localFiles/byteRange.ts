interface ByteRange {
  start: number
  end: number
}

/** The one range that a header asks for; undefined when it can't be served. */
export function parseByteRange(header: string, size: number): ByteRange | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  if (first === undefined || last === undefined || !(first || last)) return undefined
  if (![first, last].every((number) => Number.isSafeInteger(Number(number)))) return undefined
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}
