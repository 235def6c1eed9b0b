import { expect, it } from 'vitest'
import { systemCommands } from './run'

const shell = (script: string) => systemCommands.launch('sh', ['-c', script])

it('tells a tool that fails at once from one that works or goes on working', async () => {
  await expect(shell('exit 3')).rejects.toThrow('status 3')
  await expect(systemCommands.launch('no-such-tool', [])).rejects.toThrow('ENOENT')
  await shell('')
  await shell('sleep 3; exit 3')
})
