import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { text } from 'node:stream/consumers'
import { fileURLToPath } from 'node:url'
import { expect, test } from '@playwright/test'

const program = fileURLToPath(new URL('../dist/programs/server/main.js', import.meta.url))

const start = (port: string) =>
  spawn(process.execPath, [program], { env: { ...process.env, LANZHOU_PORT: port } })

test('the server says where it runs, or that its port is taken, and ends when told to', async () => {
  const server = start('0')
  let printed = ''
  server.stdout.on('data', (part) => (printed += String(part)))
  const address = () => /http:\/\/127\.0\.0\.1:(\d+)/.exec(printed)
  await expect.poll(address).not.toBeNull()
  const [url = '', port = ''] = address() ?? []
  expect((await fetch(`${url}/robots.txt`)).status).toBe(200)

  const second = start(port)
  expect(await text(second.stderr)).toContain(`端口 ${port} 已被占用`)
  server.kill()
  expect(await once(server, 'exit')).toEqual([0, null])
})
