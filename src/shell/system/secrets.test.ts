import { mkdtempSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { fakeCommands, toolFailure } from './fakeCommands'
import { createSecrets } from './secrets'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'secrets-'))
})

/** A key ring as `secret-tool` shows it. */
function keyRing() {
  const ring = { key: '', isLocked: false }
  const { commands } = fakeCommands((_command, [action], input = '') => {
    if (ring.isLocked) throw toolFailure(1, 'The collection is locked')
    if (action === 'store') ring.key = input
    else if (!ring.key) throw toolFailure(1)
    return ring.key
  })
  return { ring, commands }
}

it('keeps secrets readable over restarts with the key in the key ring', async () => {
  const { ring, commands } = keyRing()
  const sealed = await createSecrets(folder, 'linux', commands).encrypt('sk-密')
  const secrets = createSecrets(folder, 'linux', commands)
  expect(await secrets.decrypt(sealed)).toBe('sk-密')
  expect(await secrets.backend()).toBe('libsecret')
  expect(sealed.includes(ring.key)).toBe(false)
})

it('waits for a locked key ring instead of taking another key', async () => {
  const { ring, commands } = keyRing()
  const sealed = await createSecrets(folder, 'linux', commands).encrypt('sk')
  ring.isLocked = true
  const secrets = createSecrets(folder, 'linux', commands)
  expect(await secrets.isAvailable()).toBe(false)
  ring.isLocked = false
  expect(await secrets.decrypt(sealed)).toBe('sk')
})

it('keeps the key in a file of the user alone where the system has no key store', async () => {
  const { commands } = fakeCommands(() => {
    throw Object.assign(new Error('spawn secret-tool ENOENT'), { code: 'ENOENT' })
  })
  const sealed = await createSecrets(folder, 'linux', commands).encrypt('sk')
  const secrets = createSecrets(folder, 'linux', commands)
  expect(await secrets.decrypt(sealed)).toBe('sk')
  expect(await secrets.backend()).toBe('basic_text')
  expect(statSync(path.join(folder, 'secrets.key')).mode & 0o077).toBe(0)
  // Installed in the meantime.
  expect(await createSecrets(folder, 'linux', keyRing().commands).backend()).toBe('libsecret')
})

it.each(['darwin', 'win32'] as const)(
  'tells no key in the arguments of a tool on %s',
  async (platform) => {
    let kept = ''
    const fake = fakeCommands((_command, args, input = '') => {
      if (platform === 'win32') return input
      if (args[0] === '-i') kept = / -w (\S+)/.exec(input)![1]!
      else if (!kept) throw toolFailure(44)
      return kept
    })
    const secrets = createSecrets(folder, platform, fake.commands)
    expect(await secrets.decrypt(await secrets.encrypt('sk'))).toBe('sk')
    const key = fake.calls.map(([, , input = '']) => /[\w+/]{43}=/.exec(input)?.[0]).find(Boolean)!
    expect(fake.calls.flatMap(([, args]) => args).join(' ')).not.toContain(key)
  },
)
