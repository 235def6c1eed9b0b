import { rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type {
  CustomProviderSaveRequest,
  ModelServices,
  SettingsRevision,
} from '../../src/shared/hostServices'
import { filesWith } from '../support/filesWith'
import { startModelService } from '../support/modelService'
import type { ModelService } from '../support/modelService'
import { useChatProgram } from '../support/useChatProgram'

const KEY = 'sk-0f7c-of-the-service'
const WRONG_KEY = 'sk-19ab-of-somebody-else'

const { inUse, chat, start } = useChatProgram({ takesLocalModels: true })
let service: ModelService
beforeAll(async () => void (service = await startModelService(KEY)))
afterAll(() => service.close())

/** A request as the page sends it. */
const ask = <Name extends keyof ModelServices>(
  name: Name,
  ...request: Parameters<ModelServices[Name]>
) =>
  inUse.program.page.evaluate(
    (method, args) => (window.api.sandbox[method] as (...given: unknown[]) => unknown)(...args),
    name,
    request,
  ) as ReturnType<ModelServices[Name]>

const revision = async () => (await ask('listCustomProviders')).revision!

const save = (
  changes: Partial<CustomProviderSaveRequest> & { expectedRevision: SettingsRevision },
) =>
  ask('saveCustomProvider', {
    route: 'mine',
    displayName: 'Mine',
    baseURL: service.baseURL,
    api: 'openai-completions',
    models: service.models,
    apiKey: '',
    isNew: false,
    ...changes,
  })

const click = (text: string) => inUse.program.page.locator(`::-p-text(${text})`).click()

test('a service that was added answers tasks with its models, and again after a restart', async () => {
  const { baseURL, models } = service
  const request = { route: 'mine', baseURL, api: 'openai-completions', apiKey: KEY }
  expect(await ask('discoverCustomModels', request)).toEqual(models)
  const added = await save({ apiKey: KEY, isNew: true, expectedRevision: await revision() })
  expect(added).toMatchObject({ credentialsApplied: true })
  expect(await ask('probeCustomProvider', { route: 'mine' })).toEqual({ ok: true, message: '' })

  await chat.chooseModel('Large')
  service.replies = [
    { call: { name: 'bash', args: { command: 'env > environment.txt' } } },
    { text: 'It is written' },
  ]
  await chat.say('Write the environment')
  await click('允许一次')
  await chat.shows(/It is written/)
  expect(service.asked.map(({ body }) => body.model)).toEqual(['vendor/large', 'vendor/large'])

  await inUse.program.quit()
  await start()
  await chat.openTask('Write the environment')
  await chat.shows(/It is written/)
  await chat.say('And now?')
  await chat.shows(/It is written/, /Hello from vendor\/large/)
})

test('a wrong key is told without it, and what was changed elsewhere is not overwritten', async () => {
  const before = await revision()
  await save({ apiKey: WRONG_KEY, displayName: 'Changed', expectedRevision: before })
  const { ok, message } = await ask('probeCustomProvider', { route: 'mine' })
  expect([ok, message]).toEqual([
    false,
    'API Key 无效或已过期（HTTP 401）：Incorrect API key provided: ***',
  ])
  await chat.say('Still there?')
  await chat.shows(/written/, /Hello/, /401 Incorrect API key provided: \*\*\*/)
  await expect(save({ expectedRevision: before })).rejects.toThrow('冲突')
  const { providers } = await ask('listCustomProviders')
  expect(providers.map(({ displayName }) => displayName)).toEqual(['Changed'])
})

test('a damaged vault stops no task, and after its removal the key can be given again', async () => {
  const vault = path.join(inUse.workplace.home, '.corvale/custom-model-credentials.json')
  const expectedRevision = await revision()
  writeFileSync(vault, 'damaged')
  const saved = await save({ apiKey: KEY, expectedRevision })
  expect(saved).toMatchObject({ credentialsApplied: false })
  await inUse.program.quit()

  await start()
  await expect(ask('listCustomProviders')).rejects.toThrow('模型安全凭据损坏或无法解密')
  await chat.chooseModel('Practice')
  await chat.say('/play text:1x7')
  await chat.shows(/0 ·/)

  rmSync(vault)
  await ask('retryCustomCredential', { route: 'mine', apiKey: KEY })
  await chat.chooseModel('Small')
  await chat.say('Are you there?')
  await chat.shows(/0 ·/, /Hello from small/)
})

test('no key stands anywhere in clear, nor does a removed service leave one behind', async () => {
  const { page } = inUse.program
  const shown = await page.evaluate(
    () => document.documentElement.outerHTML + JSON.stringify({ ...localStorage }),
  )
  const removal = { route: 'mine', expectedRevision: await revision() }
  const removed = await ask('removeCustomProvider', removal)
  expect(removed).toMatchObject({ credentialsApplied: true })
  expect((await ask('listCustomProviders')).providers).toEqual([])
  const output = inUse.program.output()
  const { home } = inUse.workplace
  await inUse.program.quit()

  // What the agent's command found.
  expect(filesWith(home, '\nPATH=')).toEqual([expect.stringMatching(/environment\.txt$/)])
  expect(filesWith(home, KEY, WRONG_KEY)).toEqual([])
  for (const key of [KEY, WRONG_KEY]) expect(shown + output).not.toContain(key)
})
