import { expect, signIn, startTask } from './product'
import { test } from './site-test'

test('the user fills in the employer’s form on the page itself, and its password in the picture', async ({
  page,
  site,
}) => {
  const token = await signIn(page)
  const id = await startTask(page, token, `${site.address}/jobs/3`)
  await page.goto(`/dashboard/apply/${id}`)
  const panel = page.getByRole('region', { name: '任务浏览器面板' })
  await expect(panel.getByRole('heading', { name: '登录招聘网站' })).toBeVisible()

  await panel.getByRole('tab', { name: '超清网页' }).click()
  const mirror = panel.frameLocator('iframe[title="远端超清网页"]')
  const type = async (label: string, text: string) => {
    await mirror.getByLabel(label).click()
    await page.keyboard.type(text)
  }
  await expect(panel.getByText('可操作', { exact: true })).toBeVisible()
  // The site is not to learn where its page is looked at.
  const picture = 'https://pictures.example/1.png'
  await page.route(picture, (route) => route.fulfill({ body: '' }))
  const asked = page.waitForRequest(picture)
  await mirror.locator('body').evaluate(({ style }, url) => {
    style.backgroundImage = `url(${url})`
  }, picture)
  expect((await asked).headers()).not.toHaveProperty('referer')
  await type('手机号', '13800138000')
  await expect(mirror.getByLabel('密码')).toBeDisabled()
  // The very picture that the page got: asked again, the site would show another.
  await expect(mirror.getByAltText('图形验证码')).toHaveAttribute('src', /base64/)
  await type('图形验证码', site.puzzles()?.captcha ?? '')
  await panel.getByRole('button', { name: '切换网页模式' }).click()
  await expect(panel.getByText('可操作', { exact: true })).toBeVisible()
  const shown = await panel.getByLabel('远端网页内容').boundingBox()
  await page.mouse.click(shown!.x + shown!.width / 2, shown!.y + shown!.height * 0.365)
  await page.keyboard.type('secret-1')
  await page.keyboard.press('Enter')
  await expect(panel.getByLabel('网页地址')).toHaveValue(`${site.address}/apply/3`)

  await panel.getByRole('tab', { name: '超清网页' }).click()
  await expect(panel.getByText('可操作', { exact: true })).toBeVisible()
  await type('姓名', '林一舟')
  await type('手机号', '13800138000')
  await type('邮箱', 'lin@example.com')
  await mirror.getByText('女', { exact: true }).click()
  await mirror.getByRole('button', { name: '现居城市' }).click()
  await mirror.getByRole('option', { name: '上海' }).click()
  await expect(mirror.getByRole('button', { name: '现居城市' })).toHaveText('上海')
  // The page itself looks whether something is missing.
  await mirror.getByRole('button', { name: '下一步' }).click()
  await type('毕业院校', '浙江大学')
  await mirror.getByLabel('学历').selectOption('硕士')
  await type('专业', '软件工程')
  await mirror.getByRole('button', { name: '下一步' }).click()
  await expect(mirror.getByLabel('简历附件')).toBeDisabled()
  await expect(mirror.frameLocator('iframe').getByAltText('远端内嵌网页')).toBeVisible()
})
