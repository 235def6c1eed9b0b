/*
 * Runs a bundled host program as a child process and checks from outside what its page can reach
 * and how several hosts share one data folder. The host reports by name through JSON lines on its
 * output, and the test awaits each name in turn. The single long test depends on its order: the
 * first host must still be running when the second is refused and the third accepted.
 */
import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildHost } from '../support/buildHost'
import { jsonLines } from '../support/jsonLines'
import { removeFolder } from '../support/removeFolder'

const fixture = path.join(import.meta.dirname, 'fixture')
const folder = mkdtempSync(path.join(tmpdir(), 'shell-test-'))
const program = path.join(folder, 'host.mjs')
const started: ChildProcess[] = []

/**
 * Both the program and the data folder are the same at each call, so a later host always meets
 * what an earlier one holds.
 */
function start() {
  const child = spawn(
    process.execPath,
    [program, '--headless', `--user-data-dir=${path.join(folder, 'data')}`],
    {
      env: { ...process.env, FIXTURE_ROOT: fixture, QUENLOFT_HARNESS: '1' },
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  )
  started.push(child)
  return { child, next: jsonLines(child) }
}

beforeAll(() => buildHost(path.join(fixture, 'host.ts'), program))

afterAll(async () => {
  // The hosts must be dead before their data folder is removed. Killing one that has already ended
  // does no harm.
  for (const child of started) child.kill('SIGKILL')
  await removeFolder(folder)
})

test('a page reaches the host and its files, and nothing else', async () => {
  const first = start()
  expect(await first.next('report')).toEqual({
    address: 'http://page.localhost/out/index.html',
    isSecure: true,
    leaked: [],
    reply: 5,
    forged: expect.stringContaining("method 'fail'"),
    failure: "failed: Error invoking remote method 'fail': TypeError: not today",
    unknown:
      "failed: Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
    missingArguments: 1,
    large: true,
    sync: { version: 7 },
    sender: { url: expect.stringMatching(/^file:.*\/out\/index\.html$/), parent: null },
    pushes: [1],
    burst: true,
    image: 7,
    frame: ['rgb(1, 2, 3)', 'undefined'],
    view: ['framed', 'undefined'],
    fetched: 'hello',
    range: [206, 'ell'],
    ruled: 'https://a.example https://a.example/',
    outside: 404,
  })

  expect(await first.next('asked')).toBe('https://a.example/')
  expect(await first.next('asked')).toMatch(/^file:.*\/out\/beside\.md$/)

  // The refusal shows on both sides: the second host says it was refused, and the first says that
  // somebody knocked.
  const second = start()
  expect(await second.next('refused')).toBe(true)
  expect(await first.next('knocked')).toBe(true)

  // Its window is closed, but it has something left to do before it ends.
  first.child.kill('SIGUSR2')
  // Waiting for this word ensures that the first host has let go before the third one starts.
  await first.next('busy')
  const third = start()
  expect(await third.next('accepted')).toBe(true)
  third.child.kill('SIGKILL')

  // The listener is attached before the signal, so a quick exit can't be missed. A process that
  // dies of the signal itself has the exit code null, so 0 means the host ended in its own way.
  const ended = new Promise((resolve) => first.child.on('exit', resolve))
  first.child.kill('SIGTERM')
  expect(await ended).toBe(0)
})
