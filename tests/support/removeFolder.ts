import { rm } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'

const PATIENCE_MS = 60_000

/** A browser that is ending still writes to its profile, so the folder may fill up again. */
export async function removeFolder(folder: string): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS
  for (;;)
    try {
      return await rm(folder, { recursive: true, force: true })
    } catch (error) {
      if (Date.now() > deadline) throw error
      await wait(100)
    }
}
