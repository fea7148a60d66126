import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newTask } from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { createForgetAccount } from './forget-account'

test('a deleted account leaves neither conversations nor files behind, and others keep theirs', async () => {
  const dataRoot = mkdtempSync(join(tmpdir(), 'forget-'))
  const state = emptyState(8)
  const other = newTask(state, { kind: 'application' })
  signIn(state, 7)
  const own = newTask(state, { kind: 'application' })
  const filesOf = ({ id }: { id: string }) => join(dataRoot, 'attachments', id)
  for (const task of [own, other]) mkdirSync(filesOf(task), { recursive: true })
  const nothing = () => {}
  await createForgetAccount({
    state,
    dataRoot,
    isLeased: () => false,
    stopTask: async () => {},
    forgetLogins: async () => {},
    shown: { layout: nothing, publish: nothing, clearPreview: nothing },
  })(7)
  expect([...state.tasks.keys()]).toEqual([other.id])
  expect([own, other].map((task) => existsSync(filesOf(task)))).toEqual([false, true])
  rmSync(dataRoot, { recursive: true })
})
