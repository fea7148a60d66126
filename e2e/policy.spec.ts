import { expect, signIn, startTask, test } from './product'

declare global {
  interface Window {
    wasRun?: boolean
  }
}

test('a script that gets into a page with somebody else’s text doesn’t run', async ({
  page,
  refusedScripts,
}) => {
  const token = await signIn(page)
  const task = await startTask(page, token, 'https://campus.example/jobs/7')
  const shared = await page.request.post(`/api/apply/tasks/${task}/share-link`, {
    headers: { Authorization: `Bearer ${token}` },
    data: {},
  })
  const { url } = ((await shared.json()) as { result: { url: string } }).result
  for (const address of ['/dashboard/home', url]) {
    await page.goto(address)
    await expect(page.locator('#app')).not.toBeEmpty()
    await page.evaluate(async () => {
      const script = document.createElement('script')
      script.textContent = 'wasRun = true'
      document.body.append(script)
      document.body.insertAdjacentHTML('beforeend', '<img src="x:" onerror="wasRun = true">')
      await new Promise((done) => document.body.lastElementChild!.addEventListener('error', done))
    })
    expect(await page.evaluate(() => window.wasRun)).toBeUndefined()
    await expect.poll(() => refusedScripts.length).toBe(2)
    refusedScripts.length = 0
  }
})
