import { expect, test } from 'vitest'
import type { WorkbenchBridge } from '@/web/model/client/desktop-bridges'
import { isAnswerToOwnPage, showOnOwnPage } from './desktop-tasks'

test('while an application asks for its views, the client leads nobody back to it', async () => {
  const paths = ['/dashboard/apply/one', '/dashboard/apply/other', '/dashboard/jobs']
  let answer = () => {}
  const client = {
    showApplication: () => new Promise<null>((resolve) => (answer = () => resolve(null))),
  } as unknown as WorkbenchBridge
  const showing = showOnOwnPage('one', client)
  expect(paths.map(isAnswerToOwnPage)).toEqual([true, false, false])
  answer()
  await showing
  expect(paths.map(isAnswerToOwnPage)).toEqual([false, false, false])
})
