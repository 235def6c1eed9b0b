/*
 * Adds skills from the market while the services misbehave, and checks both the message shown and
 * what remains usable afterwards. Faults in the package hit the installation on this machine,
 * while the other faults hit the delivery into a sandbox, which those tests open first.
 */
import { beforeEach, test } from 'vitest'
import type { Faults } from '../../services/faults'
import { chatSession } from '../support/chatSession'
import { useChatProgram } from '../support/useChatProgram'

const { inUse } = useChatProgram()
/**
 * Looked up at each use, because the program exists only once the hooks have run.
 */
const page = () => inUse.program.page
const toast = (text: string) => page().waitForSelector(`.toast ::-p-text(${text})`)

async function add(slug: string): Promise<void> {
  await page().locator('nav ::-p-text(技能)').click()
  await page().locator(`[data-test=skill-card-${slug}] [title^=安装]`).click()
}

/**
 * Has to come before the faults are set, so that the session itself opens normally and only the
 * delivery is disturbed.
 */
const openSandbox = () =>
  page().evaluate((params) => window.api.sandbox.initSession(params), chatSession('skills'))

// A fault that a test didn't use up would otherwise reach the next one.
beforeEach(() => inUse.workplace.services.faults.reset())

test.each<[string, Faults, string]>([
  [
    'whose address has run out',
    { expiredPackages: 1 },
    '技能包下载被拒绝（HTTP 403 AccessDenied）',
  ],
  ['that is no zip', { brokenPackages: 1 }, '技能包无效'],
])('a package %s is told, and can be had later', async (_what, faults, text) => {
  inUse.workplace.services.faults.set(faults)
  await add('storylens')
  await toast(text)
  // No second click follows, yet the skill has to end up chosen on the home page after the failure
  // was told.
  await page().waitForSelector('.home .composer-chip__name')
})

// In the first two rows the skill is installed on this machine although the sandbox didn't take
// it, and the message has to tell both halves.
test.each<[string, string, Faults, string]>([
  [
    'fails',
    'storylens',
    { applyStatus: { status: 2, times: 1 } },
    '已安装到本机；沙箱下发失败（技能「StoryLens」已登记，沙箱下发失败，可重试：沙箱没有响应）',
  ],
  [
    'has nothing to do',
    'inspiration-capture',
    { applyStatus: { status: 3, times: 1 } },
    '已安装到本机；沙箱下发失败（技能「个人风格养成器」暂不可安装，可稍后重试）',
  ],
  [
    'has no package',
    'crv-brew-studio-skill',
    { skipSkill: 'crv-brew-studio-skill' },
    '后端标记不可用：crv-brew-studio-skill',
  ],
])('a sandbox that %s', async (_what, slug, faults, text) => {
  await openSandbox()
  inUse.workplace.services.faults.set(faults)
  await add(slug)
  await toast(text)
  // A failure in the sandbox doesn't undo the choice: the skill is still attached to the next
  // message.
  await page().waitForSelector('.home .composer-chip__name')
})

test('a skill whose folder the sandbox spells in its own way is found there, and removed', async () => {
  await openSandbox()
  // Set before the skill is added, since the odd folder name arises on delivery. The removal
  // further down then has to find that same folder.
  inUse.workplace.services.faults.set({ oddSkillFolders: true })
  await add('dianma-chengjin')
  await toast('已安装到本机与沙箱')
  await page().waitForSelector('.home .composer-chip__name')
  await page().locator('nav ::-p-text(技能)').click()
  await page().locator('::-p-text(我的技能)').click()
  await page().locator('[data-test=skill-card-dianma-chengjin] [data-test=skill-card-more]').click()
  await page().locator('[data-test=more-item-removeCloud]').click()
  // The menu has to be gone, which shows that the entry was taken, before the outcome is awaited.
  await page().waitForSelector('[role=menu]', { hidden: true })
  await toast('已删除云端版本')
})
