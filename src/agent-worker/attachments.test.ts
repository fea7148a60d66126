import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { makePdf } from '@/platform/server/samples/pdf'
import { inPageScripts } from '@/tools/in-page-scripts.mjs'
import { readAttachmentTool } from './attachments'
import { readInThread } from './read-in-thread'
import { buildWorker } from './testing'

const folder = mkdtempSync(join(tmpdir(), 'files-'))
let program: Awaited<ReturnType<typeof buildWorker>>
beforeAll(async () => {
  program = await buildWorker(inPageScripts)
})
afterAll(() => {
  program.remove()
  rmSync(folder, { recursive: true })
})

test.each([
  ['resume.pdf', makePdf(['林一舟', '江州大学']), /林一舟[^]*江州大学/],
  ['damaged.pdf', Buffer.from('%PDF-1.7'), /^文件已损坏/],
  ['notes.txt', Buffer.from([0xc1, 0xd6, 0xd2, 0xbb, 0xd6, 0xdb]), /^林一舟$/],
  ['long.md', Buffer.from('字'.repeat(16_001)), /nextOffset=16000$/],
])('the agent reads %s in a thread of its own', async (name, bytes, expected) => {
  const localPath = join(folder, name)
  writeFileSync(localPath, bytes)
  const read = readInThread(join(dirname(program.path), 'material-reader.worker.js'))
  const tool = readAttachmentTool({ attachments: [{ id: 7, name, localPath }] }, read)
  const { text } = await tool.run({ file: name }, 'call')
  expect(text).toMatch(expected)
})
