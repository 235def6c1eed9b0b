// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { RuntimeUpdateReply, RuntimeUpdateRequest } from '../../../shared/hostServices'
import { i18n } from '../../i18n'
import { rememberSkillPackageUrl } from '../cloud/packageUrls'
import { normalizeApplyStatus } from './applyStatus'
import { buildSkillInstallPlan } from './buildSkillInstallPlan'
import { describeInstallError } from './describeInstallError'
import { describeSkillSyncResult } from './describeSkillSyncResult'
import { clearLocalInstalledCache, provisionLocal } from './provisionLocal'
import {
  clearSkillInstallCache,
  getAppliedSlugsForSession,
  getInstalledSlugs,
} from './skillInstallCache'
import { syncSkillsToRuntime } from './syncSkillsToRuntime'

/**
 * Answers with status 1 unless a test queues another reply for the next call.
 */
const updateRuntime = vi.fn(
  async (_request: RuntimeUpdateRequest): Promise<RuntimeUpdateReply> => ({ apply_status: 1 }),
)
const installSkillBySlug = vi.fn(async () => ({ success: true }))

// The install caches and the uploaded addresses outlive a single test, so without this reset an
// earlier delivery would suppress the requests that a later test counts.
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  i18n.global.locale.value = 'zh-CN'
  clearSkillInstallCache()
  clearLocalInstalledCache()
  sessionStorage.clear()
  Object.assign(window, { api: { sandbox: { updateRuntime }, installSkillBySlug } })
})

// Text is trimmed, uppercased and searched for a known name, so a prefix does no harm. Zero
// becomes '0', which is in neither table, and a missing status becomes an empty text; both end as
// UNKNOWN.
test.each([
  [1, 'APPLIED'],
  [' applied ', 'APPLIED'],
  ['RUNTIME_APPLY_FAILED', 'APPLY_FAILED'],
  ['3', 'NOTHING_TO_APPLY'],
  ['STATUS_NOTHING_TO_APPLY', 'NOTHING_TO_APPLY'],
  [0, 'UNKNOWN'],
  [undefined, 'UNKNOWN'],
])('a status of %j is %s', (raw, status) => expect(normalizeApplyStatus(raw)).toBe(status))

test('only what is missing is sent, once, with the address of an uploaded package', async () => {
  rememberSkillPackageUrl('mine', 'https://storage.test/mine.zip')
  // ' a ' and 'a' are one skill once trimmed, the empty slug is dropped and 'here' is declared
  // installed, which leaves 'a' and 'mine' to send.
  const slugs = [' a ', 'a', '', 'here', 'mine']
  const place = { sandboxId: 'box', sessionId: 's' }
  await syncSkillsToRuntime({ ...place, slugs, installedSlugs: ['here'] })
  expect(updateRuntime).toHaveBeenCalledExactlyOnceWith({
    sandbox_id: 'box',
    skills: [
      { skill_slug: 'a' },
      { skill_slug: 'mine', skill_name: 'mine', package_url: 'https://storage.test/mine.zip' },
    ],
    plugins: [],
  })
  // What was sent is recorded; 'here', which was merely declared by the caller, is not.
  expect(getInstalledSlugs('box')).toEqual(['a', 'mine'])
  const installedSlugs = getAppliedSlugsForSession('box', 's')
  // Passing the applied slugs back in is what makes the second call send nothing.
  const again = await syncSkillsToRuntime({ ...place, slugs: ['a'], installedSlugs })
  expect(again.skippedReason).toBe('already-installed')
  // The applied slugs belong to one session, so another session in the same sandbox starts with
  // none.
  expect(getAppliedSlugsForSession('box', 'another')).toEqual([])
})

// 'other' was never asked for, so it shows up among the skipped slugs but not among the
// unavailable ones.
test('what the backend skipped is asked for again, whatever the caller believes', async () => {
  updateRuntime.mockResolvedValueOnce({ apply_status: 1, skipped_slugs: ['a', 'other'] })
  const params = { sandboxId: 'box', sessionId: 's', slugs: ['a', 'b'] }
  const result = await syncSkillsToRuntime(params)
  expect(result).toMatchObject({ unavailableSlugs: ['a'], skippedSlugs: ['a', 'other'] })
  // The caller now claims both, yet 'a' is sent again because the backend skipped it; 'b' was
  // delivered and stays out.
  await syncSkillsToRuntime({ ...params, installedSlugs: ['a', 'b'] })
  expect(updateRuntime.mock.lastCall![0].skills).toEqual([{ skill_slug: 'a' }])
})

// The same status can read differently: with status 1 a skipped slug turns the success into a
// warning, and with status 3 the skipped slugs are named if there are any. An empty reply counts
// as unknown.
test.each<[RuntimeUpdateReply, string, string]>([
  [{ apply_status: 1 }, 'success', '已安装技能「N」'],
  [
    { apply_status: 1, skipped_slugs: ['a'] },
    'warning',
    '技能「N」暂不可用（后端未解析到安装包：a），可稍后重试',
  ],
  [
    { apply_status: 2, failed_reason: 'full' },
    'warning',
    '技能「N」已登记，沙箱下发失败，可重试：full',
  ],
  [{ apply_status: 3 }, 'warning', '技能「N」暂不可安装，可稍后重试'],
  [
    { apply_status: 3, skipped_slugs: ['a', 'b'] },
    'warning',
    '技能「N」暂不可安装（后端标记不可用：a、b）',
  ],
  [{}, 'warning', '技能「N」安装结果未知，可重试'],
])('the answer %j is a %s', async (reply, type, message) => {
  updateRuntime.mockResolvedValueOnce(reply)
  const result = await syncSkillsToRuntime({ sandboxId: 'box', slugs: ['a'] })
  expect(describeSkillSyncResult('N', result, 'a')).toEqual({ type, message })
})

// The match ignores case, and whatever follows the three digits is kept as detail. 418 has no
// wording of its own and falls to the general failure, while text without a status is just
// trimmed.
test.each([
  [
    'Error: HTTP 403 AccessDenied',
    '技能包下载被拒绝（HTTP 403 AccessDenied），技能包地址可能已失效，请联系管理员',
  ],
  ['http 404', '技能包不存在（HTTP 404），请联系管理员核实'],
  ['HTTP 503', '技能包服务异常（HTTP 503），请稍后重试'],
  ['HTTP 418', '技能包下载失败（HTTP 418）'],
  ['ENOSPC: no space left on device, write', '磁盘空间不足，请清理后重试'],
  [' odd ', 'odd'],
])('an install that fails with %j', (error, text) => {
  expect(describeInstallError(error)).toBe(text)
})

// The second call is answered from the page's memory without reaching the installer; `force`
// passes over that memory.
test('a skill is installed once for each page, unless it is asked for again', async () => {
  const skill = { slug: 'a', name: 'A' }
  await provisionLocal(skill)
  expect(await provisionLocal(skill)).toMatchObject({ ok: true, skipped: true })
  expect(installSkillBySlug).toHaveBeenCalledOnce()
  await provisionLocal(skill, { force: true })
  expect(installSkillBySlug).toHaveBeenCalledTimes(2)
})

/**
 * `there` differs from `done` only by `skipped`, which means that nothing was newly delivered.
 */
const done = { ok: true, skipped: false, message: '' }
const there = { ok: true, skipped: true, message: '' }
const broken = { ok: false, skipped: false, message: '坏了' }
// A skipped local install still announces a fresh arrival in the sandbox, but hides a sandbox
// failure. An undefined sandbox stands for a user who has none, and a merely skipped one can't
// soften a local failure.
test.each([
  [done, done, '技能「N」已安装到本机与沙箱，进入对话即可使用'],
  [there, done, '技能「N」已安装到本机与沙箱，进入对话即可使用'],
  [there, broken, ''],
  [done, undefined, '技能「N」已安装到本机，本地任务即可使用'],
  [done, broken, '技能「N」已安装到本机；沙箱下发失败（坏了），云端任务可稍后重试'],
  [
    done,
    { ...broken, uncertain: true as const },
    '技能「N」已安装到本机；沙箱尚未确认落地，稍后进入云端对话会自动再同步',
  ],
  [broken, done, '技能「N」已安装到沙箱，但本机安装失败，本地任务将无法使用该技能'],
  [broken, there, '技能「N」坏了'],
])('machine %j and sandbox %j', (local, sandbox, message) => {
  expect(buildSkillInstallPlan('N', local, sandbox).message).toBe(message)
})
