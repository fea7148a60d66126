import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { chooseFiles } from './file-upload'

const folder = mkdtempSync(join(tmpdir(), 'upload-'))
const form = `<form>
  <label>简历 <input type=file name=cv onchange="this.after(this.files[0].name)"></label>
  <div>其他材料<input type=file hidden></div>
</form>`
let browser: ChildProcess
let endpoint: string

beforeAll(async () => {
  browser = spawn('/usr/bin/chromium', [
    '--headless',
    '--no-sandbox',
    '--remote-debugging-port=0',
    `--user-data-dir=${join(folder, 'profile')}`,
    `data:text/html;charset=utf-8,${encodeURIComponent(form)}`,
  ])
  endpoint = await new Promise((resolve) => {
    browser.stderr?.on('data', (data: Buffer) => {
      const [, address] = /listening on (ws:\S+)/.exec(data.toString()) ?? []
      if (address) resolve(address)
    })
  })
}, 30_000)

afterAll(async () => {
  const ended = new Promise((resolve) => browser.once('exit', resolve))
  browser.kill()
  await ended
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

test('a file goes into the field that was named', { timeout: 30_000 }, async () => {
  const file = join(folder, '林一舟.pdf')
  writeFileSync(file, '%PDF')
  const { signal } = new AbortController()
  // The browser tells its address before it has loaded the page.
  const chosen = await vi.waitFor(() => chooseFiles(endpoint, '简历', [file], signal), 10_000)
  expect(chosen).toBe('林一舟.pdf')
  // The page itself has noticed: it now shows the name beside the field.
  await expect(chooseFiles(endpoint, '', [file], signal)).rejects.toThrow(
    /请指明上传项，页面上有：「简历 林一舟.pdf/,
  )
})
