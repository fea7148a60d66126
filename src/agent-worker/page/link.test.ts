import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { WebSocketServer } from 'ws'
import { z } from 'zod'
import { createPageLink } from './link'

test('whoever asks a page after the end of a run waits for nobody', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(server, 'listening')
  const result = { targetInfos: [{ targetId: 'a', type: 'page' }], sessionId: 's' }
  server.on('connection', (socket) =>
    socket.on('message', (data: Buffer) => {
      const { id } = JSON.parse(data.toString()) as { id: number }
      socket.send(JSON.stringify({ id, result }))
    }),
  )
  const end = new AbortController()
  const { port } = server.address() as AddressInfo
  const link = createPageLink(async () => `ws://127.0.0.1:${port}`, end.signal)
  const tab = await link.openTab()
  await expect(tab.call(z.object({}), 'Page.enable')).resolves.toEqual({})
  end.abort()
  await expect(tab.call(z.object({}), 'Page.enable')).rejects.toThrow('网页连接已断开')
  server.close()
})
