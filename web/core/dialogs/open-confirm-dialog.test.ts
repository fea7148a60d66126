import { beforeAll, expect, test, vi } from 'vitest'
import { openConfirmDialog, openDestructiveConfirmDialog } from './open-confirm-dialog'

// The icons behind it take their time to load.
beforeAll(() => import('./ConfirmDialog.vue'), 30_000)

const press = (text: string) =>
  [...document.querySelectorAll('button')].find((button) => button.textContent?.trim() === text)!

test.each([
  ['the confirm button', () => press('删除').click(), true],
  ['the cancel button', () => press('取消').click(), false],
  [
    'Escape',
    () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    null,
  ],
])('%s answers and leaves nothing behind', async (_how, close, answer) => {
  const before = document.body.children.length
  const asked = openDestructiveConfirmDialog('删除这份简历？', { confirmText: '删除' })
  await vi.waitFor(() => expect(document.body.textContent).toContain('删除这份简历？'))
  expect(document.body.textContent).toContain('确认操作')
  close()
  expect(await asked).toBe(answer)
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('删除这份简历？'))
  expect(document.body.children.length).toBeLessThanOrEqual(before + 1)
})

test('the description keeps its lines', async () => {
  const asked = openConfirmDialog('关闭？', { description: '第一行\n第二行' })
  await vi.waitFor(() => expect(document.body.textContent).toContain('第一行\n第二行'))
  press('确认').click()
  await asked
})
