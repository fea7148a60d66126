import { readFile } from 'node:fs/promises'
import { expect, signIn, test } from './product'

test('makes a résumé of the profile, in the list and on the page itself', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/profile/resumes')
  await page.getByRole('button', { name: '简历工作台' }).click()
  const dialog = page.getByRole('dialog', { name: '编辑简历' })
  const savePdf = dialog.getByRole('button', { name: '下载 PDF' })
  const paper = dialog.getByRole('img', { name: '简历 PDF 第 1 页' })
  await expect(savePdf).toBeEnabled()

  // From the first key until the new page shows, the old one can't be taken for the résumé.
  await dialog.getByLabel('姓名', { exact: true }).fill('李/雷')
  await expect(savePdf).toBeDisabled()
  await expect(savePdf).toBeEnabled()
  const downloading = page.waitForEvent('download')
  await savePdf.click()
  const file = await downloading
  expect(file.suggestedFilename()).toBe('李雷-简历.pdf')
  expect((await readFile(await file.path())).subarray(0, 5).toString()).toBe('%PDF-')

  // A click into the page opens what is printed there, here and in the list.
  await expect(paper).toHaveAttribute('data-rendered', 'true')
  const width = (await paper.boundingBox())!.width
  const panel = dialog.getByRole('group', { name: '页面内编辑' })
  await expect(async () => {
    await paper.click({ position: { x: width * 0.1, y: width * 0.37 } })
    await expect(panel.getByLabel('公司')).toHaveValue('拾光传媒', { timeout: 500 })
  }).toPass()
  const [inList, onPage] = [0, 1].map((n) =>
    dialog.getByRole('textbox', { name: '经历正文' }).nth(n),
  )
  // Before the first character.
  await onPage!.click({ position: { x: 14, y: 18 } })

  // Pinyin on its way to a word belongs to the field alone.
  const keyboard = await page.context().newCDPSession(page)
  const before = await inList!.innerText()
  for (const text of ['n', 'ni', 'ni hao']) {
    const end = text.length
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end })
  }
  await expect(onPage!).toHaveText(`ni hao${before}`)
  await expect(inList!).toHaveText(before)
  await keyboard.send('Input.insertText', { text: '你好' })
  await expect(inList!).toHaveText(`你好${before}`)
  await expect(onPage!).toHaveText(`你好${before}`)
  await page.keyboard.type('，')
  await inList!.press('Control+End')
  await page.keyboard.type('。')
  await expect(onPage!).toHaveText(`你好，${before}。`)
  await page.keyboard.press('Control+z')
  await expect(onPage!).toHaveText(`你好，${before}`)

  // The panel moves down with its text, and whoever types goes on seeing it.
  await onPage!.press('Control+End')
  for (const _ of Array.from({ length: 8 })) await page.keyboard.type('\n一行')
  await expect(savePdf).toBeEnabled()
  await expect(panel).toBeInViewport({ ratio: 0.99 })

  // Neither Escape nor a click beside the dialog loses the work.
  await page.keyboard.press('Escape')
  await expect(panel).toBeHidden()
  await page.keyboard.press('Escape')
  await page.mouse.click(4, 400)
  await expect(dialog).toBeVisible()

  await dialog.getByRole('tab', { name: '模板' }).click()
  await dialog.getByRole('button', { name: 'ATS 友好', exact: true }).click()
  await expect(dialog.getByRole('button', { name: /^选择 .+ 模板$/ })).toHaveCount(9)
  await dialog.getByRole('button', { name: '选择 kakuna 模板' }).click()
  await expect(dialog.getByText('A4 · kakuna')).toBeVisible()
  await expect(savePdf).toBeEnabled()
})

test('takes back what one press has dropped, and nothing else', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/profile/resumes')
  const open = page.getByRole('button', { name: '简历工作台' })
  await open.click()
  const dialog = page.getByRole('dialog', { name: '编辑简历' })
  const [name, phone] = [
    dialog.getByLabel('姓名', { exact: true }),
    dialog.getByLabel('电话', { exact: true }),
  ]
  await name.pressSequentially('一')
  await phone.pressSequentially('9')

  // Undo stays with the text at hand.
  await name.focus()
  await page.keyboard.press('Control+z')
  await expect(phone).toHaveValue('913800138000')

  await dialog.getByRole('button', { name: /^实习经历/ }).click()
  const entry = dialog.getByRole('button', { name: '拾光传媒', exact: true })
  const remove = dialog.getByRole('button', { name: '删除经历' })
  await remove.click()
  await expect(entry).toBeHidden()
  await page.keyboard.press('Control+z')
  await expect(entry).toBeVisible()
  const takeBack = page.getByRole('button', { name: '撤销' })
  await expect(takeBack).toHaveCount(0)
  await remove.click()
  await takeBack.click()
  await expect(entry).toBeVisible()

  // Everything is kept, so closing asks nothing.
  await dialog.getByRole('button', { name: '关闭' }).click()
  await expect(dialog).toBeHidden()
  await open.click()
  await page.getByRole('button', { name: '从档案重新开始' }).click()
  await expect(phone).toHaveValue('13800138000')
  await takeBack.click()
  await expect(phone).toHaveValue('913800138000')
})
