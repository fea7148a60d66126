import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { SuddenEnds } from './sudden-ends'

test('the next start tells what the client could not say any more, and nothing else as saved', () => {
  const folder = mkdtempSync(join(tmpdir(), 'sudden-ends-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const first = new SuddenEnds(folder)
  expect(first.add(1_000_000)).toBe(true)
  expect(new SuddenEnds(folder).tell().detail).toContain('任务都已保存')

  expect(first.add(2_000_000)).toBe(true)
  first.keep('桌面任务保存失败')
  const { detail } = new SuddenEnds(folder).tell()
  expect(detail).toContain('桌面任务保存失败')
  expect(detail).not.toContain('已保存')
  expect(new SuddenEnds(folder).isNews).toBe(false)
})
