export interface ReadOutcome {
  ok: boolean
  error?: string
  threw?: boolean
}

/** A file that the sandbox refused to give is looked for in the cache; one that is merely empty is not. */
export const shouldFallbackToLocalCache = ({ ok, error, threw }: ReadOutcome): boolean =>
  !ok && Boolean(error || threw)
