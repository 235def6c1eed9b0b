import { wait } from '../../../shared/wait'

/** Looks at fixed times, which a slow answer doesn't push back. False when it was in vain. */
export async function lookUntil(
  isSeen: () => Promise<boolean>,
  { everyMs, forMs }: { everyMs: number; forMs: number },
): Promise<boolean> {
  const start = Date.now()
  for (let looks = 1; ; looks++) {
    if (await isSeen()) return true
    const next = Math.max(Date.now(), start + looks * everyMs)
    if (next >= start + forMs) return false
    await wait(next - Date.now())
  }
}
