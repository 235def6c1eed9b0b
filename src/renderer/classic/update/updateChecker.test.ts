// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { UpdateInfo } from '../../../shared/update'
import { createUpdateChecker } from './updateChecker'

const offer = (changes: Partial<UpdateInfo> = {}) => ({
  success: true,
  hasUpdate: true,
  latestVersion: '2.1.0',
  currentVersion: '2.0.0',
  downloadUrl: 'https://files.test/Setup.exe',
  releaseNotes: '<b>New</b>\nand good',
  forceUpdate: false,
  ...changes,
})

const api = {
  checkUpdate: vi.fn(),
  silentDownloadUpdate: vi.fn(),
  installDownloadedUpdate: vi.fn(),
  downloadUpdate: vi.fn(),
  // A plain function, so the reset of the mocks leaves it alone. The installer needs the function
  // it returns to stop listening.
  onUpdateDownloadProgress: () => () => {},
  writeLog() {},
}
const showToast = vi.fn()

beforeEach(() => {
  localStorage.clear()
  document.body.innerHTML = ''
  // Resetting also drops the answers set by the test before, so the default answers have to be
  // given after it.
  vi.resetAllMocks()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  api.checkUpdate.mockResolvedValue(offer())
  api.silentDownloadUpdate.mockResolvedValue({ success: true, path: '/tmp/Setup.exe' })
  Object.assign(window, { api, showToast })
})

const card = () => document.querySelector<HTMLElement>('.update-card')
const click = (action: string) =>
  card()!.querySelector<HTMLElement>(`[data-action=${action}]`)!.click()

// The path runs from the check through the silent download to the card, whose button offers to
// install only when a package is on record.
test('a package is fetched first, then offered, and survives a restart', async () => {
  await createUpdateChecker().checkForUpdate()
  await vi.waitFor(() => expect(card()?.textContent).toContain('立即安装'))
  click('notes')
  expect(card()!.querySelector('p')!.innerHTML).toBe('&lt;b&gt;New&lt;/b&gt;<br>and good')

  // A new checker stands for the restart: its memory is empty, while localStorage still holds the
  // record. The single download counted below shows that the second card came from that record.
  document.body.innerHTML = ''
  await createUpdateChecker().checkForUpdate()
  await vi.waitFor(() => expect(card()?.textContent).toContain('立即安装'))
  expect(api.silentDownloadUpdate).toHaveBeenCalledTimes(1)
})

test('a skipped version comes back when asked for by hand, or when it is forced', async () => {
  const checker = createUpdateChecker()
  await checker.checkForUpdate()
  await vi.waitFor(() => expect(card()).not.toBeNull())
  click('close')
  // A closed card stays in the page for another 300 ms, so it is cleared by hand; otherwise card()
  // could find the old one.
  document.body.innerHTML = ''

  // Force alone does not lift a skip. The second argument marks the user's own request, and that
  // one forgets the skipped version.
  await checker.checkForUpdate(true)
  expect(card()).toBeNull()
  await checker.checkForUpdate(true, true)
  await vi.waitFor(() => expect(card()).not.toBeNull())

  click('close')
  document.body.innerHTML = ''
  // The version has just been skipped again, so only the forced offer can explain the new card.
  api.checkUpdate.mockResolvedValue(offer({ forceUpdate: true }))
  await checker.checkForUpdate()
  await vi.waitFor(() => expect(card()).not.toBeNull())
  expect(card()!.querySelector('[data-action=close]')).toBeNull()
})

// One click runs through two failures: the installation is refused, the record is dropped, and the
// download that follows fails with ENOSPC, which the card words as a full disk.
test('a package that can no longer be installed is downloaded again, until it succeeds', async () => {
  api.installDownloadedUpdate.mockResolvedValue({ success: false, error: 'gone' })
  api.downloadUpdate.mockResolvedValue({ success: false, error: 'ENOSPC: no space left' })
  await createUpdateChecker().checkForUpdate()
  await vi.waitFor(() => expect(card()).not.toBeNull())
  click('main')
  await vi.waitFor(() => expect(card()!.textContent).toContain('下载失败：磁盘空间不足'))
  expect(localStorage.getItem('qf_update_downloaded_path')).toBeNull()
  // The close button was hidden during the work; neither it nor an element around it may be hidden
  // after the failure.
  expect(card()!.querySelector('[data-action=close]')!.closest('[hidden]')).toBeNull()

  api.downloadUpdate.mockResolvedValue({ success: true, path: '/tmp/Setup.exe' })
  click('main')
  await vi.waitFor(() => expect(card()!.textContent).toContain('下载完成'))
  // Still one call: with the record gone, the second click went straight to the download.
  expect(api.installDownloadedUpdate).toHaveBeenCalledTimes(1)
})

test('a package that came after all is installed from the card that offered to download it', async () => {
  // Holds for the first download only; the next one gets the successful default and puts the
  // package on record behind the open card.
  api.silentDownloadUpdate.mockResolvedValueOnce({ success: false, error: 'terminated' })
  api.installDownloadedUpdate.mockResolvedValue({ success: true })
  const { checkForUpdate } = createUpdateChecker()
  await checkForUpdate()
  await vi.waitFor(() => expect(card()?.textContent).toContain('重启升级'))
  await checkForUpdate(true, true)
  const ready = ['新版本 v2.1.0 已就绪，可在左下角卡片点击安装', 'info']
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledWith(...ready))
  // The card was drawn without a file path. The installer looks the package up at the click, so it
  // installs nevertheless.
  click('main')
  expect(api.installDownloadedUpdate).toHaveBeenCalledWith({ filePath: '/tmp/Setup.exe' })
  expect(api.downloadUpdate).not.toHaveBeenCalled()
})

test('checks share the one that runs, except when the user waits for an answer', async () => {
  api.checkUpdate.mockResolvedValue(offer({ hasUpdate: false }))
  const { checkForUpdate } = createUpdateChecker()
  await Promise.all([checkForUpdate(true), checkForUpdate(), checkForUpdate(true, true)])
  // Three calls make two requests: the second call joins the first, and the third waits for it to
  // end and then asks anew.
  expect(api.checkUpdate).toHaveBeenCalledTimes(2)
  expect(showToast.mock.calls).toEqual([['当前已是最新版本 v2.0.0', 'success']])
})
