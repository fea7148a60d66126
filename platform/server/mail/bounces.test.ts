import { expect, it } from 'vitest'
import { bouncedIn } from './bounces'

const sentAt = Date.parse('2026-12-31T21:47:13.112Z')
const letter = { id: '<1.1@mail.example>', to: ['hr@qinghe.example'], subject: '应聘编辑', sentAt }
const report = (date: string, text: string) =>
  Buffer.from(
    `From: postmaster@mail.example\r\nDate: ${date}\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n${text}`,
  )

it.each([
  ['in the second in which it was sent', 'Thu, 31 Dec 2026 21:47:13 GMT', letter.to],
  ['before it was sent', 'Thu, 31 Dec 2026 21:47:12 GMT', []],
])('knows a letter by its subject in a report from %s', async (_, date, bounced) => {
  const text = `「${letter.subject}」无法送达 ${letter.to[0]}`
  expect(await bouncedIn(report(date, text), letter)).toEqual(bounced)
})
