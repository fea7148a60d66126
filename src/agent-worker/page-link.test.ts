import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { chooseFiles } from './file-upload'
import { createPageLink } from './page-link'
import { inReadingOrder, readTree } from './reading-order'
import { findOptionValue } from './select-options'

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 })

const folder = mkdtempSync(join(tmpdir(), 'page-'))
const form = `<form>
  <div><p>学校 <input placeholder="请输入院校"></p></div>
  <label>学历 <select><option>请选择<option value=m>硕士</select></label>
  <label>性别 <select><option value=m>男<option value=f>女</select></label>
  <label>简历 <input type=file onchange="this.after(this.files[0].name)"></label>
  <div>其他材料<input type=file hidden></div>
</form>`
const over = new AbortController()
let browser: ChildProcess
let endpoint: string
const link = createPageLink(async () => endpoint, over.signal)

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
  // The browser tells its address before it has loaded the page.
  const isLoaded = () =>
    link.evaluate(z.literal('complete'), 'document.forms[0] && document.readyState')
  await vi.waitFor(isLoaded, 10_000)
})

afterAll(async () => {
  over.abort()
  const ended = new Promise((resolve) => browser.once('exit', resolve))
  browser.kill()
  await ended
  // A browser's last processes still write for a moment.
  await vi.waitFor(() => rmSync(folder, { recursive: true, force: true }), 10_000)
})

test('a file goes into the field that was named', async () => {
  const file = join(folder, '林一舟.pdf')
  writeFileSync(file, '%PDF')
  expect(await chooseFiles(link, '简历', [file])).toBe('林一舟.pdf')
  // The page itself has noticed: it now shows the name beside the field.
  await expect(chooseFiles(link, '', [file])).rejects.toThrow(
    /请指明上传项，页面上有：「简历 林一舟.pdf/,
  )
})

test('an option’s text leads to its value', async () => {
  expect(await findOptionValue(link, '学历', '硕士')).toBe('m')
  expect(await findOptionValue(link, '性别', '女')).toBe('f')
  expect(await findOptionValue(link, '学历', '女')).toBeUndefined()
})

test('a field stands beside its text, though the browser lists the page level by level', async () => {
  const tree = await readTree(link)
  const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
  const lines = tree
    .filter(({ ignored, backendDOMNodeId }) => !ignored && backendDOMNodeId)
    .map(({ role, name }) => ({
      role: text(role?.value),
      name: text(name?.value),
      value: '',
      states: [],
    }))
  const names = inReadingOrder(lines, tree)!.flatMap(({ name }) => name || [])
  expect(names.indexOf('请输入院校')).toBe(names.indexOf('学校') + 1)
  expect(inReadingOrder(lines.slice(1), tree)).toBeUndefined()
})
