import { existsSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { ConnectionParts } from './connection'
import { createHostConnection } from './hostConnection'

test('a runtime that is closed while its home is prepared never starts', async () => {
  const home = mkdtempSync(path.join(os.tmpdir(), 'connection-'))
  const entry = path.join(home, 'bin.cjs')
  writeFileSync(entry, `require('fs').writeFileSync(${JSON.stringify(`${home}/ran`)}, '')`)
  const { start, close } = createHostConnection({
    host: {
      entry,
      nodeBinary: process.execPath,
      deployPatch: '',
      permissionMode: 'workspace-write',
      home,
      agentsHome: home,
    },
    parts: { log: () => {} } as unknown as ConnectionParts,
    onLost: () => {},
    onFatalError: () => {},
  })
  await close()
  await expect(start()).rejects.toThrow('zuv host 已停止')
  expect(existsSync(`${home}/ran`)).toBe(false)
})
