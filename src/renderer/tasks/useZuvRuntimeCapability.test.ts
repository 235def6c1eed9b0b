// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

type Probe = () => Promise<unknown>

/** A page that was just loaded, over a host that answers with `probe`. */
async function openPage(probe: Probe) {
  // A spy, so that a test can count how often the host is asked.
  const getZuvRuntimeCapability = vi.fn(probe)
  let push = (_record: object) => {}
  const on = (_event: string, listener: typeof push) => void (push = listener)
  Object.assign(window, { api: { sandbox: { getZuvRuntimeCapability }, events: { on } } })
  // The answer, the running question and the listening flag belong to the module. Without a reset,
  // a second page would start with what the first one learned.
  vi.resetModules()
  const { useZuvRuntimeCapability } = await import('./useZuvRuntimeCapability')
  const use = useZuvRuntimeCapability
  // Looks `push` up at each call. The listener is registered only when `use()` runs, so handing
  // out `push` itself would give the empty function.
  return { use, getZuvRuntimeCapability, push: (record: object) => push(record) }
}

test('the host is asked once, and its pushes replace what it said', async () => {
  const { use, getZuvRuntimeCapability, push } = await openPage(async () => ({
    available: false,
    reason: 'missing',
    recoverable: 'yes',
  }))
  // The second call comes before the answer and shares the promise of the first.
  const [first, second] = await Promise.all([use().ensureCapability(), use().ensureCapability()])
  expect(getZuvRuntimeCapability).toHaveBeenCalledOnce()
  expect(second).toEqual(first)
  const states = use()
  // 'yes' isn't strictly `true`, so `recoverable` becomes false.
  expect([states.localUnavailableReason.value, states.localRecoverable.value]).toEqual([
    'missing',
    false,
  ])
  push({ available: false, preparing: true, recoverable: true })
  expect([states.localPreparing.value, states.localRecoverable.value]).toEqual([true, true])
})

// Both cases end in the same permissive record, though only the failure is logged.
test.each<[string, Probe]>([
  ['fails', () => Promise.reject(new Error('no channel'))],
  ['stays empty', async () => undefined],
])('a question that %s lets local tasks be chosen', async (_name, probe) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { use } = await openPage(probe)
  expect(await use().ensureCapability()).toMatchObject({ available: true, reason: '' })
  expect(use().localAvailable.value).toBe(true)
})
