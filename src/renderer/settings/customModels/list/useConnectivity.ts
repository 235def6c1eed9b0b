/*
 * Probes services in groups and keeps the latest outcome of each route. `probeAll` queues a round
 * behind the previous one, and the shared `round` number tells an outdated round to stop before
 * its next group.
 */
import { onScopeDispose, shallowRef } from 'vue'
import { failureReason } from '../failureReason'

const AT_ONCE = 3

/** Whether a service answers; the message says why not. */
export interface ProbeState {
  status: 'checking' | 'ok' | 'fail'
  message: string
}

/** Tests the services, by route. */
export function useConnectivity() {
  const probeStates = shallowRef<Record<string, ProbeState>>({})
  let round = 0
  let finished = Promise.resolve()

  // A shallow ref notices only a new object, hence the copy.
  const setState = (route: string, status: ProbeState['status'], message = '') =>
    void (probeStates.value = { ...probeStates.value, [route]: { status, message } })

  async function probeProvider(route: string): Promise<void> {
    setState(route, 'checking')
    try {
      const { ok, message } = await window.api.sandbox.probeCustomProvider({ route })
      setState(route, ok ? 'ok' : 'fail', ok ? '' : message)
    } catch (error) {
      setState(route, 'fail', failureReason(error))
    }
  }

  async function probeInGroups(routes: string[], own: number): Promise<void> {
    // Seven routes go out as 3, 3 and 1. A group that has started is still awaited when a newer
    // round takes over.
    for (let start = 0; start < routes.length && own === round; start += AT_ONCE)
      await Promise.all(routes.slice(start, start + AT_ONCE).map(probeProvider))
  }

  /** Takes the place of a round that is still going on. */
  function probeAll(routes: string[]): void {
    const own = ++round
    finished = finished.then(() => probeInGroups(routes, own))
  }

  // No round owns the new number, so no further group starts.
  onScopeDispose(() => void round++)
  return { probeStates, probeProvider, probeAll }
}
