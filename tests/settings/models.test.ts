import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { filesWith } from '../support/filesWith'
import { startModelService } from '../support/modelService'
import type { ModelService } from '../support/modelService'
import { useChatProgram } from '../support/useChatProgram'

const WRONG_KEY = 'sk-of-somebody-else'

const { inUse, chat } = useChatProgram({ takesLocalModels: true })
const page = () => inUse.program.page
let service: ModelService

beforeAll(async () => void (service = await startModelService('sk-that-the-user-typed')))
afterAll(() => service.close())

const part = (name: string) => `[data-test=${name}]`
const press = (...names: string[]) =>
  page()
    .locator(`${names.map(part).join(' ')}:not([aria-busy])`)
    .click()
const fill = (name: string, text: string) => page().locator(`[name=${name}]`).fill(text)
const textOf = (name: string) =>
  page().$$eval(part(name), (found) => found.map((one) => one.textContent).join())
const shows = (name: string, text: string) => expect.poll(() => textOf(name)).toContain(text)
const isClosed = () => page().waitForSelector(part('provider-form'), { hidden: true })

async function openSettings(): Promise<void> {
  await page().click('#btn-settings')
  await page().locator('[role=menuitem] ::-p-text(设置)').click()
  await page().waitForSelector(`${part('provider-add')}:enabled`)
}

/** With a service in their list that works, whatever the tests before have done to it. */
async function openSettingsWithService(): Promise<void> {
  const { baseURL, key: apiKey, models } = service
  const fields = { route: 'mine', baseURL, api: 'openai-completions' as const, models, apiKey }
  const save = () =>
    page().evaluate(async (given) => {
      const { listCustomProviders, saveCustomProvider } = window.api.sandbox
      const { revision, providers } = await listCustomProviders()
      const change = { isNew: providers.length === 0, expectedRevision: revision! }
      await saveCustomProvider({ ...given, displayName: 'Mine', ...change })
    }, fields)
  // Refused while an answer of the test before still ends.
  await vi.waitFor(save)
  // The page reads the list as it opens.
  await chat.newTask()
  await openSettings()
  await shows('provider-mine', '2 个模型')
}

test('two models of a service are picked from its list, and answer the next task', async () => {
  await openSettings()
  await press('provider-add')
  await press('provider-save')
  await shows('provider-form', '请填写此项')
  await fill('route', 'mine')
  await fill('base-url', service.baseURL)
  await fill('api-key', service.key)
  await press('show-key')
  await press('discover')
  for (const { name } of service.models) await page().locator(`label ::-p-text(${name})`).click()
  await press('provider-save')
  await shows('notice', '模型配置已保存')
  await shows('provider-mine', '连通正常')
  await shows('provider-mine', '2 个模型')

  await chat.newTask()
  await chat.chooseModel('Large')
  await chat.say('Good morning')
  await chat.shows(/Hello from vendor\/large/)
})

test('nothing is saved while a model answers, and nothing that was typed is lost', async () => {
  await openSettingsWithService()
  await chat.newTask()
  await chat.chooseModel('Large')
  service.replies = [{ text: 'and so on '.repeat(1000), pauseMs: 50 }]
  await chat.say('Talk for long')
  await chat.shows(/and so on/)
  await openSettings()
  await press('provider-mine', 'provider-edit')
  await fill('display-name', 'My own')
  await press('provider-save')
  await shows('failure', '本地对话正在生成')
  const typed = page()
    .locator('input[name=display-name]')
    .map(({ value }) => value)
  expect(await typed.wait()).toBe('My own')
  await chat.openTask('Talk for long')
  await chat.stop()
})

test('what was changed elsewhere is shown before the draft takes its place', async () => {
  await openSettingsWithService()
  await press('provider-mine', 'provider-edit')
  await fill('display-name', 'My own')
  await page().evaluate(async () => {
    const { revision, providers } = await window.api.sandbox.listCustomProviders()
    const change = { displayName: 'Theirs', apiKey: '', isNew: false, expectedRevision: revision! }
    await window.api.sandbox.saveCustomProvider({ ...providers[0]!, ...change })
  })
  await press('provider-save')
  await press('keep-draft')
  await shows('rebase', '"displayName": "Theirs"')
  await press('accept-latest')
  await press('provider-save')
  await isClosed()
  await shows('provider-mine', 'My own')
})

test('a wrong key is told, in the list too, and without the key', async () => {
  await openSettingsWithService()
  await press('provider-mine', 'provider-edit')
  await fill('api-key', WRONG_KEY)
  await press('discover')
  await shows('failure', 'API Key 无效或已过期')
  await press('provider-save')
  await isClosed()
  await shows('provider-mine', '调用失败：API Key 无效或已过期')
  expect(await page().content()).not.toContain(WRONG_KEY)
})

test('a key that could not be stored is sent again alone', async () => {
  await openSettingsWithService()
  const vault = path.join(inUse.workplace.home, '.corvale/custom-model-credentials.json')
  const kept = readFileSync(vault)
  await press('provider-mine', 'provider-edit')
  await fill('api-key', service.key)
  writeFileSync(vault, 'damaged')
  await press('provider-save')
  await shows('provider-form', '配置已保存 · 等待凭据生效')
  writeFileSync(vault, kept)
  await press('provider-save')
  await isClosed()
  await shows('provider-mine', '连通正常')
})

test('keys that can not be read any more are entered again, in the way that the page tells', async () => {
  await openSettingsWithService()
  const vault = '.corvale/custom-model-credentials.json'
  const refresh = () => page().locator('button ::-p-text(刷新)').click()
  writeFileSync(path.join(inUse.workplace.home, vault), 'damaged')
  await refresh()
  await shows('failure', `请删除主文件夹中的 ${vault}，刷新后重新填写 API Key`)
  rmSync(path.join(inUse.workplace.home, vault))
  await refresh()
  await shows('provider-mine', '未配置 API Key')
  await press('provider-mine', 'provider-edit')
  await fill('api-key', service.key)
  await press('provider-save')
  await isClosed()
  await shows('provider-mine', '连通正常')
})

test('a deleted service takes its models along, and the browser kept no key', async () => {
  await openSettingsWithService()
  await press('provider-mine', 'provider-delete')
  await press('delete-confirm')
  await shows('notice', '模型已删除')
  await expect.poll(() => textOf('provider-mine')).toBe('')
  await chat.newTask()
  await page().waitForSelector('[aria-label="选择模型: Practice"]')
  await inUse.program.quit()
  expect(filesWith(inUse.workplace.home, service.key, WRONG_KEY)).toEqual([])
})
