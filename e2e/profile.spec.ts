import { expect, signIn, test } from './product'

test('a profile is filled in, saves itself and is kept apart from the others', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/profile?tab=preferences')
  const field = (name: string) => page.getByRole('textbox', { name, exact: true })

  // The preferences asked for, and the address without the request afterwards.
  await page.getByRole('button', { name: '实习', exact: true }).click()
  await page.getByRole('button', { name: '保存偏好' }).click()
  await expect(page.getByText('校招、实习')).toBeVisible()
  await expect(page).toHaveURL(/profile$/)

  await field('爱好').fill('篮球, 阅读、篮球')
  await field('爱好').blur()
  await expect(page.getByText('已保存', { exact: true })).toBeVisible()
  await page.reload()
  await expect(field('爱好')).toHaveValue('篮球、阅读')

  // A change is still on its way when another profile is made.
  await field('籍贯').fill('山东青岛')
  await page.getByRole('button', { name: '新建档案' }).click()
  await field('档案名称').fill('国央企专用')
  await page.getByRole('button', { name: '创建', exact: true }).click()
  await expect(field('籍贯')).toHaveValue('')
  await expect(page.getByRole('img', { name: '档案完整度 0%' })).toBeVisible()

  // An entry that cannot be saved stays, and is not lost without a word.
  await page.getByRole('button', { name: '添加一条新的教育背景' }).click()
  await field('专业').fill('软件工程')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(page.getByText('还有必填项没填：教育背景第 1 条缺少「学校」')).toBeVisible()
  await page.getByRole('button', { name: '岚舟求职' }).click()
  await page.getByRole('button', { name: '继续填写' }).click()
  await field('学校').fill('江州大学')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(page.getByText('已保存，「姓名」「联系电话」还要核对').first()).toBeVisible()
  await expect(page.getByRole('img', { name: '档案完整度 25%' })).toBeVisible()

  await page.getByRole('button', { name: '国央企专用' }).click()
  await page.getByRole('button', { name: '前端开发 - 校招' }).click()
  await expect(field('籍贯')).toHaveValue('山东青岛')
})
