import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { makePdf } from '@/platform/server/samples/pdf'
import { readAttachmentTool } from './attachments'

// The PDF reader takes its time to load.

const folder = mkdtempSync(join(tmpdir(), 'files-'))
afterAll(() => rmSync(folder, { recursive: true }))

test.each([
  ['resume.pdf', makePdf(['林一舟', '江州大学']), /林一舟[^]*江州大学/],
  ['notes.txt', Buffer.from([0xc1, 0xd6, 0xd2, 0xbb, 0xd6, 0xdb]), /^林一舟$/],
  ['long.md', Buffer.from('字'.repeat(16_001)), /nextOffset=16000$/],
])('the agent reads %s', async (name, bytes, expected) => {
  const localPath = join(folder, name)
  writeFileSync(localPath, bytes)
  const tool = readAttachmentTool({ attachments: [{ id: 7, name, localPath }] })
  expect(await tool.run({ file: name }, 'call')).toEqual({ text: expect.stringMatching(expected) })
})
