/** Until the connection is back; the network's own return is not waited out. */
const DELAYS_MS = [0, 2_000, 5_000, 10_000, 30_000, 60_000, 120_000, 300_000, 600_000]

function waitForNetwork(longestMs: number): Promise<void> {
  return new Promise((resolve) => {
    const go = () => {
      clearTimeout(timer)
      window.removeEventListener('online', go)
      resolve()
    }
    const timer = setTimeout(go, longestMs)
    window.addEventListener('online', go)
  })
}

/** Tries to catch up with an agent that goes on without this page, until `attempt` answers true. */
export async function untilConnected(attempt: () => Promise<boolean>): Promise<void> {
  for (const delay of DELAYS_MS) {
    await waitForNetwork(delay)
    if (await attempt()) return
  }
}
