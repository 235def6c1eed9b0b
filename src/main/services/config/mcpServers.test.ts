import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const file = (mcpServers: object) => JSON.stringify({ mcpServers })

it('merges the servers of both agents, and lists them by kind', async () => {
  await startInFreshHome({
    '.spindrel/mcp.json': file({
      both: { command: 'old' },
      off: { url: 'http://off', disabled: true },
      kept: { command: 'run' },
      empty: null,
    }),
    '.harnwick/mcp.json': file({
      both: { url: 'http://new' },
      kept: { disabled: true },
      bare: { args: [] },
    }),
  })
  const { getMcpServers, summarizeMcpServers } = await import('./mcpServers')
  getMcpServers().set('pellory', { type: 'sse', url: 'http://p' })
  getMcpServers().delete('bare')
  expect(summarizeMcpServers()).toEqual([
    { name: 'both', type: 'http', url: 'http://new', command: '' },
    { name: 'kept', type: 'stdio', url: '', command: 'run' },
    { name: 'pellory', type: 'sse', url: 'http://p', command: '' },
  ])
})

it('goes on with the other file when one is broken', async () => {
  const files = { '.spindrel/mcp.json': '{', '.harnwick/mcp.json': file({ bare: {} }) }
  await startInFreshHome(files)
  const { summarizeMcpServers } = await import('./mcpServers')
  expect(summarizeMcpServers()).toEqual([{ name: 'bare', type: 'unknown', url: '', command: '' }])
})
