// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { i18n } from '../i18n'
import { getInitialLocale } from '../i18n/getInitialLocale'
import { useSettingsStore } from './useSettingsStore'

/**
 * One set of mocks serves all tests: clearing them between tests forgets their calls but keeps
 * these answers.
 */
const host = {
  authStoreGet: vi.fn(async (_key: string): Promise<unknown> => null),
  authStoreSet: vi.fn(async () => true),
  authStoreRemove: vi.fn(async () => true),
  setLocale: vi.fn(),
  getLocale: vi.fn(async () => 'en-US'),
}
const stored = () => JSON.parse(localStorage.getItem('qf_settings')!)
/**
 * The record has to be in storage before the store is first used, because its setup reads it at
 * once.
 */
const store = (record?: object) => {
  if (record) localStorage.setItem('qf_settings', JSON.stringify(record))
  return useSettingsStore()
}

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  Object.assign(window, { api: host })
  i18n.global.locale.value = 'zh-CN'
  // With a fresh Pinia the next useSettingsStore() runs its setup again, on the storage and locale
  // that were just reset.
  setActivePinia(createPinia())
})

// A stored language counts only when it matches exactly: "EN-us" is passed over, and the browser's
// zh-TW leads to zh-CN. The browser's own tag is read more loosely, so EN-gb gives en-US, while fr
// ends at zh-CN.
test.each([
  ['{"language":"en-US"}', 'fr', 'en-US'],
  ['{"language":"EN-us"}', 'zh-TW', 'zh-CN'],
  ['{"language":null}', 'EN-gb', 'en-US'],
  ['not JSON', 'fr', 'zh-CN'],
])('with %s stored and a browser in %s the page starts in %s', (record, browser, expected) => {
  localStorage.setItem('qf_settings', record)
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(browser)
  expect(getInitialLocale()).toBe(expected)
})

test('a language holds everywhere: texts, document, storage and host', () => {
  store().setLanguage('en-US')
  expect(i18n.global.locale.value).toBe('en-US')
  expect(document.documentElement.lang).toBe('en-US')
  expect(stored().language).toBe('en-US')
  expect(host.setLocale).toHaveBeenCalledWith('en-US')
  // An unsupported locale is replaced by the default one, so en-US does not stay in place.
  useSettingsStore().setLanguage('de')
  expect(stored().language).toBe('zh-CN')
})

// Creating the store already starts the question to the host, so the test only waits until the
// answer has reached storage.
test('a stored language that nobody speaks any more gives way to that of the host', async () => {
  store({ language: 'fr' })
  await vi.waitFor(() => expect(stored().language).toBe('en-US'))
})

test('each environment remembers its model, and the host keeps the selected one', () => {
  const settings = store()
  settings.setModel('m-1')
  settings.setEnvironment('other')
  settings.setModel('m-2')
  expect(host.authStoreSet).toHaveBeenLastCalledWith('qf_selected_model', 'm-2')
  // Going back to ofx finds m-1 under that environment, although m-2 was the selected model until
  // now.
  settings.setEnvironment('ofx')
  expect([settings.model, settings.getModelForEnv('ofx')]).toEqual(['m-1', 'm-1'])

  settings.setSpindrelUser({ userId: 'u1' })
  settings.clearModelCaches()
  expect(stored()).toMatchObject({ model: '', modelByEnv: {}, spindrelUser: { userId: 'u1' } })
  settings.setSpindrelUser()
  // JSON.stringify leaves out a field that is undefined, which is how the user disappears from the
  // record.
  expect(stored()).not.toHaveProperty('spindrelUser')
})

test('a user who signed out elsewhere does not come back with the next change', () => {
  const settings = store({ spindrelUser: { userId: 'u1' } })
  // Changes storage without telling the store, which still has the user in memory. The next change
  // merges into what is stored now, so that user isn't written back.
  localStorage.setItem('qf_settings', '{}')
  settings.setModel('m')
  expect(stored()).not.toHaveProperty('spindrelUser')
})

test('the host restores a lost model, but not over one that was chosen meanwhile', async () => {
  const settings = store()
  // Keeping the resolver outside the promise lets a model be chosen while the host's answer is
  // still pending.
  let answer = (_model: string) => {}
  host.authStoreGet.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const restoring = settings.hydrateModelFromMain()
  settings.setModel('chosen')
  answer('old')
  await restoring
  expect(settings.model).toBe('chosen')

  // The chosen model has to go first, since hydration returns early as long as there is one.
  settings.clearModelCaches()
  host.authStoreGet.mockResolvedValueOnce('kept')
  await settings.hydrateModelFromMain()
  expect([settings.model, stored().model]).toEqual(['kept', 'kept'])
})
