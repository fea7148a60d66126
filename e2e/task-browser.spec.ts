import type { Locator, Page } from '@playwright/test'
import { expect, signIn, startTask } from './product'
import { test } from './site-test'

/** The remote page is a picture here: its places are fractions of it. */
async function onPicture(view: Page | Locator) {
  const box = await view.getByLabel('远端网页内容').boundingBox()
  if (!box) throw new Error('No picture is shown')
  return (x: number, y: number) => [box.x + box.width * x, box.y + box.height * y] as const
}

test('the user logs in and solves a puzzle in the picture of the task’s browser, and the agent goes on', async ({
  page,
  site,
}) => {
  const token = await signIn(page)
  const id = await startTask(page, token, `${site.address}/jobs/2`)
  await page.goto(`/dashboard/apply/${id}`)

  const panel = page.getByRole('region', { name: '任务浏览器面板' })
  await expect(panel.getByRole('heading', { name: '登录招聘网站' })).toBeVisible()
  await expect(panel.getByText('可操作', { exact: true })).toBeVisible()
  const at = await onPicture(page)
  await page.mouse.click(...at(0.5, 0.26))
  await page.keyboard.type('13800138000')
  await page.keyboard.press('Tab')
  await page.keyboard.type('secret-1')
  await page.keyboard.press('Tab')
  await page.keyboard.type(site.puzzles()?.captcha ?? '')
  await page.keyboard.press('Enter')
  await expect(panel.getByLabel('网页地址')).toHaveValue(/\/verify/)
  await panel.getByRole('button', { name: '已完成登录，检查并继续' }).click()

  const deck = page.getByRole('dialog', { name: '待你处理' })
  await expect(deck.getByRole('heading', { name: '完成网站验证' })).toBeVisible()
  const check = deck.getByRole('button', { name: '已完成，请助手检查' })
  await expect(deck.getByText('可操作', { exact: true })).toBeVisible()
  await expect(check).toBeDisabled()
  const drag = async (gap: number) => {
    // A dialog that has just come up takes no press yet.
    await deck.getByLabel('远端网页内容').hover()
    const inPuzzle = await onPicture(deck)
    await page.mouse.move(...inPuzzle(0.081, 0.684))
    await page.mouse.down()
    // The slider ends at 86 percent of its picture.
    await page.mouse.move(...inPuzzle(0.081 + (gap / 86) * 0.837, 0.684), { steps: 8 })
    await page.mouse.up()
    await page.mouse.click(...inPuzzle(0.157, 0.864))
  }
  /** What is pressed while the picture changes doesn't count: its user sees that, and tries again. */
  const solve = (gap: () => number, isRight: boolean) =>
    expect(async () => {
      const isSolved = () => site.puzzles()?.isHuman
      if (isSolved() !== isRight) await drag(gap())
      await expect.poll(isSolved, { timeout: 15_000 }).toBe(isRight)
    }).toPass()
  await solve(() => 2, false)
  await check.click()
  await expect(deck.getByText('把滑块拖到拼图和缺口重合的位置')).toBeVisible()
  await expect(deck.getByText('可操作', { exact: true })).toBeVisible()
  await solve(() => site.puzzles()?.gap ?? 0, true)
  await check.click()
  await expect(deck.getByRole('heading', { name: '完成网站验证' })).toBeHidden()
  // Other things to do may be waiting there.
  await page.keyboard.press('Escape')
  await expect(page.getByRole('region', { name: '投递确认' })).toContainText('姓名林一舟')
  await expect(panel.getByLabel('网页地址')).toHaveValue(/\/apply\/2$/)
})
