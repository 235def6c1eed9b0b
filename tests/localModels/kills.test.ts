/*
 * Kills first the process named in host.pid and then the program itself while a page saves a
 * provider without pause, and checks after each kill that what is stored fits together. The loop
 * of saves runs inside the page and raises window.saved, which the test reads from outside to know
 * that saves succeed before it kills. The killed program is replaced in inUse.program, so each of
 * the three rounds needs a loop and a counter of its own.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { expect, test } from 'vitest'
import { launchProgram } from '../support/launchProgram'
import { useProgram } from '../support/useProgram'

const LATEST_KILL_MS = 300

const inUse = useProgram({ takesLocalModels: true, signedIn: false })

/** Each time with another name, model and key, whatever happens to the runtime meanwhile. */
const saveEndlessly = (page: Page) =>
  page.evaluate(() => {
    const { listCustomProviders, saveCustomProvider } = window.api.sandbox
    const counter = Object.assign(window, { saved: 0 })
    async function save(name: string): Promise<void> {
      const { revision, providers } = await listCustomProviders()
      await saveCustomProvider({
        route: 'mine',
        displayName: name,
        baseURL: 'https://models.example/v1',
        api: 'openai-completions',
        models: [{ id: name }],
        apiKey: `key of ${name}`,
        isNew: providers.length === 0,
        expectedRevision: revision!,
      })
      counter.saved++
    }
    void (async () => {
      // A save may fail while the runtime is down, and that must not end the loop. The next turn
      // lists the providers again and so sends a current revision.
      for (;;) await save(`${Math.random()}`).catch(() => {})
    })()
  })

/**
 * The counter must first pass its present value, which proves a save has succeeded since the call.
 * The random wait of up to 300 ms then lets the kill fall at a different point of a later save
 * each time.
 */
async function isSaving(page: Page): Promise<void> {
  const before = await page.evaluate('window.saved')
  await page.waitForFunction(`window.saved > ${before}`)
  await wait(Math.random() * LATEST_KILL_MS)
}

/**
 * Each save uses one name as display name and as model id, so a name from one save beside models
 * from another fails the comparison.
 */
async function expectWhole(page: Page): Promise<void> {
  const { providers } = await page.evaluate(() => window.api.sandbox.listCustomProviders())
  const names = providers.map(({ displayName }) => displayName)
  expect(providers).toMatchObject([{ route: 'mine', credentialConfigured: true }])
  expect(providers.flatMap(({ models }) => models)).toEqual(names.map((id) => ({ id })))
}

test('whatever is killed while a service is saved, its settings and key are whole', async () => {
  const record = path.join(inUse.workplace.home, '.corvale/run/host.pid')
  for (let count = 0; count < 3; count++) {
    const { page, processId, exited } = inUse.program
    await saveEndlessly(page)
    await isSaving(page)
    process.kill(JSON.parse(readFileSync(record, 'utf8')).pid, 'SIGKILL')
    await expectWhole(page)
    await isSaving(page)
    process.kill(processId, 'SIGKILL')
    await exited
    inUse.program = await launchProgram(inUse.workplace, { takesLocalModels: true })
    await expectWhole(inUse.program.page)
  }
})
