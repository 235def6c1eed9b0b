/*
 * Takes a model provider through the running program: saving it, probing it, chatting with it,
 * restarting, and giving its key again after the stored credentials are damaged. The helper ask
 * calls a method of window.api.sandbox inside the page, and save builds on it to read the current
 * revision and write the provider under one fixed route. Both tests share one service, which was
 * started with KEY and refuses WRONG_KEY. Its replies are set before the message that uses them.
 */
import { rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { ModelServices } from '../../src/shared/hostServices'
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

/** Nothing is changed before the runtime has ended an answer, which the page shows a little earlier. */
async function save(apiKey: string): Promise<void> {
  const { baseURL, models } = service
  const { revision, providers } = await ask('listCustomProviders')
  const fields = { route: 'mine', displayName: 'Mine', baseURL, api: 'openai-completions', models }
  // Only the first save finds an empty list and adds the route. A later one, such as the change
  // from WRONG_KEY to KEY, is an update and has to carry the revision just read.
  const change = { apiKey, isNew: providers.length === 0, expectedRevision: revision! }
  // The call is repeated for as long as it rejects, each time with the revision read above.
  const saved = await vi.waitFor(() => ask('saveCustomProvider', { ...fields, ...change }))
  expect(saved).toMatchObject({ credentialsApplied: true })
}

test('an added service answers tasks, after a restart too, and its key is nowhere in clear', async () => {
  await save(WRONG_KEY)
  expect(await ask('probeCustomProvider', { route: 'mine' })).toEqual({
    ok: false,
    message: 'API Key 无效或已过期（HTTP 401）：Incorrect API key provided: ***',
  })
  await chat.chooseModel('Large')
  await chat.say('Are you there?')
  await chat.shows(/不接受当前的 API Key/)

  await save(KEY)
  service.replies = [
    { call: { name: 'bash', args: { command: 'env > environment.txt' } } },
    { text: 'It is written' },
  ]
  await chat.say('Write the environment')
  // The bash call asks for consent first, and the reply after it depends on this click.
  await inUse.program.page.locator('button ::-p-text(允许一次)').click()
  await chat.shows(/API Key/, /It is written/)
  // Taken before start puts another program in place, so it holds what the first run printed.
  const output = inUse.program.output()
  await inUse.program.quit()

  await start()
  await chat.openTask('Are you there?')
  await chat.shows(/API Key/, /It is written/)
  const busy = { refusal: { status: 503, message: 'Overloaded' } }
  // Both refusals are used up by the automatic attempts. The one after them finds no prepared
  // reply left and gets the greeting of the service.
  service.replies = [busy, busy]
  await chat.say('And now?')
  await chat.shows(/API Key/, /It is written/, /正在重试（503 Overloaded）/)
  // The lookahead allows no 重试 after the question on its line, so the retry notice has to be gone
  // once the answer stands.
  await chat.shows(/API Key/, /It is written/, /now\?(?!.*重试).*Hello from vendor\/large/)

  const { home } = inUse.workplace
  // The chat keeps a copy of what the agent made.
  const written = filesWith(home, '\nPATH=').map((file) => path.basename(file))
  // A line that starts with PATH= marks a dump of the environment. The set folds the copies of
  // environment.txt into one name, so a dump in a file of another name fails here.
  expect(new Set(written)).toEqual(new Set(['environment.txt']))
  expect(filesWith(home, KEY, WRONG_KEY)).toEqual([])
  const shown = await inUse.program.page.content()
  for (const key of [KEY, WRONG_KEY]) expect(shown + output).not.toContain(key)
})

test('a damaged vault stops no task, and after its removal the key can be given again', async () => {
  const vault = path.join(inUse.workplace.home, '.corvale/custom-model-credentials.json')
  await save(KEY)
  // The program still runs at this point, and it is the next start that has to cope with the
  // damaged file.
  writeFileSync(vault, 'damaged')
  await inUse.program.quit()

  await start()
  await expect(ask('listCustomProviders')).rejects.toThrow('模型安全凭据损坏或无法解密')
  // This model answers although the credentials can't be read, which shows that the damage stays
  // with the added provider.
  await chat.chooseModel('Practice')
  await chat.say('/play text:1x7')
  await chat.shows(/0 ·/)

  rmSync(vault)
  // Removing the vault took the key but not the provider's settings, so the route and the key are
  // enough here.
  await vi.waitFor(() => ask('retryCustomCredential', { route: 'mine', apiKey: KEY }))
  await chat.chooseModel('Small')
  await chat.say('Good morning')
  await chat.shows(/0 ·/, /Hello from small/)
})
