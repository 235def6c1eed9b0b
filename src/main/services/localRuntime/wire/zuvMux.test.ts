import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import type { ClientFrame } from '../../../../shared/localRuntime'
import { createZuvMux } from './zuvMux'

test('streams come back with the socket, and one bad reader disturbs no other', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(server, 'listening')
  const heard: string[] = []
  const cookies: unknown[] = []
  server.on('connection', (socket, request) => {
    cookies.push(request.headers.cookie)
    socket.on('message', (data) => {
      const frame = JSON.parse(String(data)) as ClientFrame
      heard.push(`${frame.type} ${frame.streamId}`)
      if (frame.type !== 'open') return
      socket.send('no JSON')
      socket.send(JSON.stringify({ type: 'item', streamId: frame.streamId, value: 1 }))
    })
  })

  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const mux = createZuvMux({ origin, cookie: 'zuv-auth-x=1' })
  await mux.connect()
  const onError = () => {}
  const onFrame = vi.fn()
  const onBadFrame = vi.fn(() => {
    throw new Error('bad reader')
  })
  mux.openStream('bad', 'e', {}, { onFrame: onBadFrame, onError })
  mux.openStream('good', 'e', {}, { onFrame, onError })
  mux.openStream('gone', 'e', {}, { onFrame: () => {}, onError })
  await vi.waitFor(() => expect(onFrame).toHaveBeenCalledOnce())

  for (const socket of server.clients) socket.terminate()
  await vi.waitFor(() => expect(mux.isOpen()).toBe(false))
  mux.closeStream('gone')
  await vi.waitFor(() => expect(onFrame).toHaveBeenCalledTimes(2))
  expect(heard).toEqual(['open bad', 'open good', 'open gone', 'open bad', 'open good'])
  expect(onBadFrame).toHaveBeenCalledTimes(2)
  expect(cookies).toEqual(['zuv-auth-x=1', 'zuv-auth-x=1'])
  mux.close()
  server.close()
})
