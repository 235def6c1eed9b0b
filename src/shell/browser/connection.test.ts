import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { createConnection } from './connection'

test('a listener that fails takes no later message with it', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const input = new PassThrough()
  const { browser } = createConnection(new PassThrough(), input)
  const heard: string[] = []
  browser.on('Target.targetDestroyed', ({ targetId }) => {
    if (targetId === 'a') throw new Error('failed')
    heard.push(targetId)
  })
  const text = ['a', 'b', 'c']
    .map((targetId) => JSON.stringify({ method: 'Target.targetDestroyed', params: { targetId } }))
    .join('\0')
  input.emit('data', Buffer.from(text.slice(0, -10)))
  input.emit('data', Buffer.from(`${text.slice(-10)}\0`))
  expect(heard).toEqual(['b', 'c'])
  expect(log).toHaveBeenCalledTimes(1)
})
