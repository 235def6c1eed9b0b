import { vi } from 'vitest'

/** A busy machine may take this long for what it does in a moment when idle. */
const timeout = 60_000

// These two have no setting of their own, and give up after a second.
const { waitFor, waitUntil } = vi
const patiently = (options?: number | object) =>
  typeof options === 'number' ? options : { timeout, ...options }
vi.waitFor = (callback, options) => waitFor(callback, patiently(options))
vi.waitUntil = (callback, options) => waitUntil(callback, patiently(options))
