/*
 * Turns a function that reads files into one that loads pictures and answers null for every failed
 * read. A load first checks whether the file was lately missing, then joins a read under way for
 * the same key, and only then starts its own. Both maps belong to one loader, so two loaders share
 * nothing.
 */
import { wait } from '../../../shared/wait'

export interface SandboxImage {
  base64: string
  size: number
}

export interface SandboxImageLoaderDeps {
  readFileBinary: (path: string, sessionKey?: string) => Promise<SandboxImage | null | undefined>
  now?: () => number
  sleep?: (ms: number) => Promise<unknown>
  notReadyBudgetMs?: number
  notReadyGapMs?: number
  notFoundTtlMs?: number
}

const DEFAULT_NOT_READY_BUDGET_MS = 12_000
const DEFAULT_NOT_READY_GAP_MS = 2_000
const DEFAULT_NOT_FOUND_TTL_MS = 60_000

const codeOf = (error: unknown) => (error as { code?: unknown } | undefined)?.code

/**
 * Reads pictures of a workspace. It waits for a sandbox that is still starting, and asks only now and
 * then for a file that isn't there.
 */
export function createSandboxImageLoader({
  readFileBinary,
  now = () => performance.now(),
  sleep = wait,
  notReadyBudgetMs = DEFAULT_NOT_READY_BUDGET_MS,
  notReadyGapMs = DEFAULT_NOT_READY_GAP_MS,
  notFoundTtlMs = DEFAULT_NOT_FOUND_TTL_MS,
}: SandboxImageLoaderDeps) {
  const inFlight = new Map<string, Promise<SandboxImage | null>>()
  const notFoundUntil = new Map<string, number>()

  async function read(
    key: string,
    path: string,
    sessionKey?: string,
  ): Promise<SandboxImage | null> {
    const deadline = now() + notReadyBudgetMs
    for (;;)
      try {
        const image = await readFileBinary(path, sessionKey)
        // A file without content counts as no picture, but isn't remembered as missing.
        return image?.base64 && image.size ? image : null
      } catch (error) {
        const code = codeOf(error)
        if (code === 'NOT_FOUND') notFoundUntil.set(key, now() + notFoundTtlMs)
        // It stops if the next try would fall after the deadline. The time that the reads
        // themselves take counts as well.
        if (code !== 'NOT_READY' || now() + notReadyGapMs > deadline) return null
        await sleep(notReadyGapMs)
      }
  }

  return {
    /** Null when there is no such picture; never rejects. */
    async load(path: string, sessionKey?: string): Promise<SandboxImage | null> {
      if (!path) return null
      // The same path in two sessions is two files, so the session is part of the key.
      const key = `${sessionKey ?? ''}|${path}`
      if (now() < (notFoundUntil.get(key) ?? 0)) return null
      notFoundUntil.delete(key)
      const reading =
        inFlight.get(key) ?? read(key, path, sessionKey).finally(() => inFlight.delete(key))
      // Set before anything is awaited, so a second load in the same tick finds it; the removal
      // comes later, when the read settles.
      inFlight.set(key, reading)
      return reading
    },
  }
}
