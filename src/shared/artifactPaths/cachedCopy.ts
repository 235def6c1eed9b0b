/** Where the chat cache keeps its copy of a workspace file, below the task's artifacts. */
export const toCacheRelPath = (path: string): string =>
  String(path ?? '')
    .replace(/\\/g, '/')
    .replace(/^(file|agent):\/{2,}/i, '')
    .replace(/^\/+/, '')
    .replace(/^\.\/+/, '')
    .replace(/^workspace\/+/, '')

export interface ReadOutcome {
  ok: boolean
  error?: string
  threw?: boolean
}

/** A file that the sandbox refused to give is looked for in the cache; one that is merely empty is not. */
export const shouldFallbackToLocalCache = ({ ok, error, threw }: ReadOutcome): boolean =>
  !ok && Boolean(error || threw)
