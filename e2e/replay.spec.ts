import type { Page } from '@playwright/test'
import { expect, signIn, test } from './product'

async function openFinishedTask(page: Page) {
  const token = await signIn(page)
  const headers = { Authorization: `Bearer ${token}` }
  const reply = await page.request.get('/api/apply/tasks?status=SUCCEEDED', { headers })
  const { result } = (await reply.json()) as {
    result: { items: { id: string; company: string }[] }
  }
  const task = result.items.find(({ company }) => company === '北辰汽车')
  await page.goto(`/dashboard/apply/${task?.id}`)
}

test('a finished application is played again, from the message where it matters', async ({
  page,
}) => {
  await openFinishedTask(page)
  const replay = page.getByRole('region', { name: '任务回放' })
  const site = page.frameLocator('.replayer-wrapper iframe')
  const position = replay.getByRole('slider', { name: '播放进度' })
  await expect(site.getByRole('heading', { name: '申请已收到' })).toBeVisible()

  await page.getByText('官网要求完成拼图验证，这一步需要你来操作。').click()
  await expect(site.getByRole('heading', { name: '安全验证' })).toBeVisible()
  const place = await position.getAttribute('aria-valuenow')
  expect(Number(place)).toBeGreaterThan(5000)

  // Said before the task had a browser.
  await page.getByText('我先打开招聘官网，看看申请流程。').click()
  await expect(replay.getByText('该操作不在当前录制范围内，仍可查看左侧记录。')).toBeVisible()
  await expect(position).toHaveAttribute('aria-valuenow', place!)

  await replay.getByRole('button', { name: '下一条用户操作' }).click()
  await expect(replay.getByText('该操作不在当前录制范围内，仍可查看左侧记录。')).toBeHidden()
  await replay.getByRole('toolbar', { name: '浏览器操作' }).getByRole('button').last().click()
  await replay.getByRole('button', { name: '播放或暂停' }).click()
  await expect(site.getByRole('heading', { name: '申请已收到' })).toBeVisible()
})
