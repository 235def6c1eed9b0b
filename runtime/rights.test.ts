/*
 * Drives real runtimes through a client: a session is given a text that makes the agent act, the
 * client answers the approval that this raises, and the outcome is read from events, streamed
 * text, the disk or the process table. Where consent is needed, the turn's promise is kept, the
 * answer given and only then the turn awaited, since it can't end before. The build is shared,
 * while the tests open runtimes of their own.
 */
import type { ChildProcess } from 'node:child_process'
import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { buildRuntime, newFolder } from './testing/runtimeChild'

const runtime = await buildRuntime()

/** One that nobody has collected yet has ended all the same. */
const isAlive = (pid: number) => {
  // The equals sign drops the heading, so the output is just the state. An unknown pid gives an
  // empty text and a zombie one that starts with Z; both fail the pattern, while "S" or "Ss"
  // passes.
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)])
  return /^[^Z]/.test(stdout.toString().trim())
}

/**
 * Colons stand for spaces, so the shell gets "sleep 300& echo $!>pid; wait". $! is the pid of the
 * sleeper, and wait keeps the command, and so the turn, from ending.
 */
const SLEEPING = 'sleep:300&:echo:$!>pid;:wait'

/** What such a command has started. */
async function sleeperIn(cwd: string): Promise<number> {
  const file = path.join(cwd, 'pid')
  // The shell creates the file before echo has written to it, so existing isn't enough: the line
  // break at the end shows that the number is complete.
  await expect.poll(() => existsSync(file) && readFileSync(file, 'utf8')).toMatch(/\n$/)
  return Number(readFileSync(file, 'utf8'))
}

test('a command runs once it is allowed, without the keys of models', async () => {
  // OTHER_NAME holds the same value under a name that says nothing of models. Were the key removed
  // by its name alone, the output would be [sk-secretyes].
  const env = { AGENT_MODEL_KEY: 'sk-secret', OTHER_NAME: 'sk-secret', PLAIN: 'yes' }
  const { client, session } = await runtime.open({ env })
  const command = 'echo:[$AGENT_MODEL_KEY$OTHER_NAME$PLAIN]'
  const allowed = session.say(`/play command:${command}`)
  const asked = await client.answer('allowed-once')
  expect(asked).toMatchObject({
    event: 'approval/request',
    agentId: session.sessionId,
    request: { toolName: 'bash', reason: command.replace(':', ' ') },
  })
  await allowed
  expect(session.streamed()).toBe('[yes]\n')
})

test('a command that is refused does not run, and one that is stopped ends with all it started', async () => {
  const { client, session, cwd } = await runtime.open()
  const refused = session.say('/play command:touch:refused.txt')
  await client.answer('rejected')
  await refused
  expect(session.events('tool/result').at(-1)!.data.message.isError).toBe(true)
  expect(existsSync(path.join(cwd, 'refused.txt'))).toBe(false)

  const stopped = session.say(`/play command:${SLEEPING}`)
  await client.answer('allowed-once')
  const sleeper = await sleeperIn(cwd)
  await client.call('session/cancel', { request: { sessionId: session.sessionId } })
  expect(await stopped).toEqual({ kind: 'cancelled' })
  // The turn may be over slightly before the process is gone, hence the polling.
  await expect.poll(() => isAlive(sleeper)).toBe(false)
})

// A closed channel is something the runtime can notice and act on. SIGKILL can't be caught, so
// there no cleanup code inside the runtime gets to run.
test.each([
  ['the program that it works for', (runtimeProcess: ChildProcess) => runtimeProcess.disconnect()],
  ['a runtime that is killed', (runtimeProcess: ChildProcess) => runtimeProcess.kill('SIGKILL')],
])('no command outlives %s', async (_what, end) => {
  const { client, session, child, cwd } = await runtime.open()
  // This turn loses its runtime midway. The empty catch keeps a rejection from counting as
  // unhandled and failing the run.
  void session.say(`/play command:${SLEEPING}`).catch(() => {})
  await client.answer('allowed-once')
  const sleeper = await sleeperIn(cwd)
  end(child)
  await expect.poll(() => isAlive(sleeper)).toBe(false)
})

test('what a command leaves running in the background ends with the runtime', async () => {
  const { client, session, child, cwd } = await runtime.open()
  // There is no wait here and the sleeper's output goes to /dev/null, so it holds no pipe of the
  // command open and the turn can end while it sleeps on.
  const turn = session.say('/play command:sleep:300:>/dev/null:2>&1&:echo:$!>pid')
  await client.answer('allowed-once')
  await turn
  const sleeper = await sleeperIn(cwd)
  // Without this check the test would also pass if the sleeper had ended together with its
  // command.
  expect(isAlive(sleeper)).toBe(true)
  child.kill('SIGKILL')
  await expect.poll(() => isAlive(sleeper)).toBe(false)
})

test('what lies outside is asked for, also behind a link', async () => {
  const { client, session, cwd } = await runtime.open()
  const outside = newFolder('outside')
  writeFileSync(path.join(outside, 'secret.md'), 'secret')
  // By its name link/secret.md lies in the working folder; only following the link shows that it
  // doesn't.
  symlinkSync(outside, path.join(cwd, 'link'))
  const wants = async (text: string, answer: string) => {
    const turn = session.say(text)
    const { request } = await client.answer(answer)
    await turn
    return request
  }
  expect(await wants('读取 link/secret.md', 'rejected')).toMatchObject({
    reason: expect.stringContaining(path.join(outside, 'secret.md')),
  })
  expect(session.streamed()).not.toContain('secret\n')
  await wants('新建 link/refused.md 内容：x', 'rejected')
  await wants('新建 link/allowed.md 内容：x', 'allowed-once')
  expect(['refused.md', 'allowed.md'].map((name) => existsSync(path.join(outside, name)))).toEqual([
    false,
    true,
  ])
})

test.each([
  ['read-only', '新建 a.md 内容：x', false],
  ['danger-full-access', `新建 ${os.tmpdir()}/full-access.md 内容：x`, true],
])('in the mode %s nobody is asked about %j', async (mode, text, isWritten) => {
  const { client, session } = await runtime.open({ env: { ZUV_PERMISSION_MODE: mode } })
  // Awaited with no answer given: a question would leave the turn waiting and the test would time
  // out.
  await session.say(text)
  expect(session.events('tool/result')[0]!.data.message.isError).toBe(!isWritten)
  await session.say('/play command:echo:hi')
  expect(session.events('tool/result')[1]!.data.message.isError).toBe(!isWritten)
  expect(client.interactions).toHaveLength(1)
})

test('skills are read without asking, and changed only with consent', async () => {
  const skills = newFolder('skills')
  mkdirSync(path.join(skills, 'poster'))
  writeFileSync(path.join(skills, 'poster/SKILL.md'), '---\ndescription: Makes posters\n---\nDraw.')
  const patch = path.join(skills, 'patch.yml')
  // JSON.stringify quotes the path in a way that YAML reads too, so special characters in it can't
  // change the structure.
  writeFileSync(
    patch,
    `- id: "skill-filesystem"\n  config:\n    customSkillDirs:\n      - ${JSON.stringify(skills)}\n`,
  )
  const { client, session } = await runtime.open({ patch })
  await session.say(`读取 ${skills}/poster/SKILL.md`)
  expect(session.streamed()).toContain('Draw.')
  const turn = session.say(`新建 ${skills}/poster/SKILL.md 内容：x`)
  await client.answer('rejected')
  await turn
  expect(readFileSync(path.join(skills, 'poster/SKILL.md'), 'utf8')).toContain('Draw.')
})
