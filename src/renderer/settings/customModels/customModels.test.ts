// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { i18n } from '../../i18n'
import { useCustomModels } from './useCustomModels'

const provider = (route: string) => ({
  route,
  displayName: route,
  baseURL: 'https://models.example/v1',
  api: 'openai-completions',
  models: [{ id: 'm', input: ['text'] }],
  credentialConfigured: true,
  removable: true,
})
/**
 * Without routes it is the list after the last service was deleted.
 */
const snapshotOf = (revision: number, ...routes: string[]) => ({
  revision,
  secureStorageAvailable: true,
  takenRoutes: routes,
  providers: routes.map(provider),
})
const saved = (revision: number) => ({ revision, credentialsApplied: true })

/**
 * Shared by all tests. The methods that get no default in `beforeEach` answer undefined unless a
 * test sets them up.
 */
const sandbox = {
  listCustomProviders: vi.fn(),
  probeCustomProvider: vi.fn(),
  saveCustomProvider: vi.fn(),
  removeCustomProvider: vi.fn(),
  retryCustomCredential: vi.fn(),
  lookupModelCapabilities: vi.fn(),
  discoverCustomModels: vi.fn(),
  listLocalModels: vi.fn(),
  getZuvRuntimeCapability: vi.fn(),
}

let scope = effectScope()
/**
 * Run inside a scope, so that stopping it disposes of the panel's effects as leaving the page
 * would.
 */
const openPanel = () => scope.run(() => useCustomModels(() => {}))!

beforeEach(() => {
  i18n.global.locale.value = 'zh-CN'
  vi.useFakeTimers()
  // The exact call counts below rely on starting from zero in each test.
  vi.clearAllMocks()
  Object.assign(window, { api: { sandbox } })
  scope = effectScope()
  sandbox.listCustomProviders.mockResolvedValue(snapshotOf(1, 'a'))
  sandbox.probeCustomProvider.mockResolvedValue({ ok: true, message: '' })
  sandbox.lookupModelCapabilities.mockResolvedValue({})
  sandbox.listLocalModels.mockResolvedValue([])
  sandbox.getZuvRuntimeCapability.mockResolvedValue({ available: true })
})
afterEach(() => {
  // One test has stopped its scope by then; stopping it again does nothing.
  scope.stop()
  vi.useRealTimers()
})

test('the list waits for a runtime that starts, but not for one that never does', async () => {
  const timeout = new Error('zuv host 启动超时（30 秒）')
  const notReady = new Error('zuv 运行时尚未完成握手')
  const { list } = openPanel()
  // Two failures are queued; the third call falls through to the default answer, revision 1.
  sandbox.listCustomProviders.mockRejectedValueOnce(notReady).mockRejectedValueOnce(timeout)
  const loaded = list.load()
  // Identity matters here: a load during a load joins the running one and starts no second series
  // of calls.
  expect(list.load()).toBe(loaded)
  await vi.advanceTimersByTimeAsync(1000)
  // Still between tries, so the user sees that it waits and not yet a failure.
  expect([list.waitingForRuntime.value, list.loadFailure.value]).toEqual([true, ''])
  await vi.advanceTimersByTimeAsync(1000)
  await loaded
  expect(list.snapshot.value?.revision).toBe(1)

  sandbox.listCustomProviders.mockRejectedValue(timeout)
  void list.load()
  await vi.advanceTimersByTimeAsync(10_000)
  // Three calls belong to the first load and three to this one, which then gives up although more
  // time passes.
  expect(sandbox.listCustomProviders).toHaveBeenCalledTimes(6)
  expect(list.loadFailure.value).toContain('读取模型配置失败：zuv host 启动超时')
  // A load that fails leaves the earlier snapshot in place.
  expect(list.snapshot.value?.revision).toBe(1)

  sandbox.listCustomProviders.mockRejectedValue(notReady)
  void list.load()
  await vi.advanceTimersByTimeAsync(1500)
  // After 1.5 seconds this load has made two calls, 6 + 2 = 8. Were the retries to outlive the
  // scope, the ten seconds that follow would push the count higher.
  scope.stop()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sandbox.listCustomProviders).toHaveBeenCalledTimes(8)
})

test('three services are tested at a time, also when the list comes again meanwhile', async () => {
  let running = 0
  let most = 0
  sandbox.probeCustomProvider.mockImplementation(async () => {
    most = Math.max(most, ++running)
    // Each probe stays open for 100 ms, so that those that overlap are counted together in
    // `running`.
    await new Promise((resolve) => setTimeout(resolve, 100))
    running--
    return { ok: false, message: 'no' }
  })
  sandbox.listCustomProviders.mockResolvedValue(snapshotOf(1, 'a', 'b', 'c', 'd', 'e'))
  const { list, connectivity } = openPanel()
  await list.load()
  // No time has passed since the first load, so its probes are still open. If each load had a
  // limit of its own, the peak could rise above three.
  await list.load()
  await vi.advanceTimersByTimeAsync(1000)
  expect(most).toBe(3)
  expect(Object.values(connectivity.probeStates.value)).toEqual(
    Array.from({ length: 5 }, () => ({ status: 'fail', message: 'no' })),
  )
})

test('a draft from old settings is saved once the latest were looked at', async () => {
  const { list, editor, rebase, work } = openPanel()
  await list.load()
  editor.open(list.snapshot.value!.providers[0])
  editor.draft.value!.displayName = 'Mine'
  editor.keyDraft.value = 'secret'
  // The list moves on to revision 5, where service "a" is gone, while the draft stays open on what
  // it was made from.
  sandbox.listCustomProviders.mockResolvedValue(snapshotOf(5))
  await list.load()
  sandbox.saveCustomProvider.mockRejectedValueOnce(new Error('配置版本冲突，请刷新后重试'))
  await editor.save()
  // The draft sends the revision it was opened with, 1, and not the 5 that the list has by now.
  // Otherwise the host could not notice the conflict.
  expect(sandbox.saveCustomProvider.mock.lastCall![0]).toMatchObject({ expectedRevision: 1 })
  expect([editor.hasConflict.value, work.failure.value]).toEqual([
    true,
    '配置版本冲突，请刷新后重试',
  ])

  await rebase.reviewLatest()
  // Nothing is found under the draft's route in revision 5, hence undefined. The draft moves to
  // that revision only when the user accepts it.
  expect([editor.confirmRebase.value, rebase.latest.value]).toEqual([true, undefined])
  rebase.acceptLatestRevision()
  // Deleted meanwhile, and its key with it.
  expect(editor.draft.value!.configured).toBe(false)
  sandbox.saveCustomProvider.mockResolvedValueOnce(saved(6))
  await editor.save()
  // Accepting changes the expected revision from 1 to 5, but the typed name and key survive both
  // the refusal and the review.
  expect(sandbox.saveCustomProvider.mock.lastCall![0]).toMatchObject({
    expectedRevision: 5,
    displayName: 'Mine',
    apiKey: 'secret',
  })
  expect([editor.draft.value, editor.keyDraft.value]).toEqual([undefined, ''])
})

test('a key that was not stored is sent again alone', async () => {
  const { list, editor, work } = openPanel()
  await list.load()
  editor.open()
  Object.assign(editor.draft.value!, { route: 'new', baseURL: 'https://models.example' })
  editor.draft.value!.models[0]!.id = 'm'
  editor.keyDraft.value = 'secret'
  const message = '请重试凭据'
  // The settings are stored as revision 2 and only the key is not, so the editor stays open,
  // locked, for another try.
  sandbox.saveCustomProvider.mockResolvedValueOnce({
    ...saved(2),
    credentialsApplied: false,
    message,
  })
  await editor.save()
  expect([editor.committed.value, editor.locked.value, work.failure.value]).toEqual([
    true,
    true,
    message,
  ])
  // A failed retry keeps `committed`, so the next save again sends only the key.
  sandbox.retryCustomCredential.mockRejectedValueOnce(new Error('still not'))
  await editor.save()
  expect([editor.committed.value, work.failure.value]).toEqual([true, 'still not'])
  await editor.save()
  expect(sandbox.retryCustomCredential).toHaveBeenLastCalledWith({ route: 'new', apiKey: 'secret' })
  // Of the three saves only the first sends the settings; the other two go to
  // `retryCustomCredential`.
  expect(sandbox.saveCustomProvider).toHaveBeenCalledTimes(1)
  expect(editor.draft.value).toBeUndefined()
})

test('what is known of a model fills what was left empty, also when it is saved at once', async () => {
  const { list, editor, discovery } = openPanel()
  await list.load()
  editor.open()
  Object.assign(editor.draft.value!, { route: 'new', baseURL: 'https://models.example' })
  sandbox.discoverCustomModels.mockResolvedValue([{ id: 'sees', name: 'Sees' }, { id: 'other' }])
  await discovery.discover()
  const known = { input: ['text', 'image'], contextWindow: 128_000, maxTokens: 16_384 }
  // The lookup takes 500 ms, so the save below begins before its answer is there.
  sandbox.lookupModelCapabilities.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    return { sees: known }
  })
  for (const candidate of discovery.candidates.value) discovery.toggleCandidate(candidate)
  // Typed by the user, so it must win over the 16,384 that the lookup brings: "1k" is saved as
  // 1000.
  editor.draft.value!.models[0]!.maxTokens = '1k'
  sandbox.saveCustomProvider.mockResolvedValue(saved(2))
  // Not awaited yet: the save waits for the lookup, whose timer moves only when the fake clock is
  // advanced.
  const saving = editor.save()
  await vi.advanceTimersByTimeAsync(500)
  await saving
  // The lookup knows nothing of "other", which therefore keeps plain text input and gets no
  // limits. The blank row of a new draft is not saved as a third model.
  expect(sandbox.saveCustomProvider.mock.lastCall![0].models).toEqual([
    { id: 'sees', name: 'Sees', ...known, maxTokens: 1000 },
    { id: 'other', input: ['text'] },
  ])
})

test('a deleted service closes its editor; a key that stays behind can be cleaned up later', async () => {
  const { list, editor, removal, work } = openPanel()
  await list.load()
  editor.open(list.snapshot.value!.providers[0])
  removal.deleteRoute.value = 'a'
  // The service is gone, but its key could not be removed.
  sandbox.removeCustomProvider.mockResolvedValue({ revision: 2, credentialsApplied: false })
  await removal.remove()
  expect(sandbox.removeCustomProvider).toHaveBeenCalledWith({ route: 'a', expectedRevision: 1 })
  expect([editor.draft.value, removal.deleteRoute.value]).toEqual([undefined, ''])
  // The route is remembered apart from the closed editor, so that the cleanup can be tried again
  // without it.
  expect([removal.cleanupRoute.value, work.failure.value]).toEqual(['a', '凭据清理失败'])
  await removal.retryCleanup()
  expect([removal.cleanupRoute.value, work.notice.value]).toEqual(['', '安全凭据已清理。'])
})
