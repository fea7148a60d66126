import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { toastOrders } from '@/web/ui/toast'
import { ID_PHOTO } from './file-rules'
import MaterialUploadForm from './MaterialUploadForm.vue'
import { resumeUpload } from './resume-rules'
import { summarizeFailures, uploadAttachments } from './upload-attachments'

const uploadMaterial = vi.hoisted(() => vi.fn<(upload: { file: File }) => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial }))

const MEGABYTE = 1_048_576
function fileOf(name: string, { type = '', megabytes = 0 } = {}) {
  return Object.defineProperty(new File([], name, { type }), 'size', {
    value: megabytes * MEGABYTE,
  })
}

beforeEach(() => {
  setActivePinia(createPinia())
  toastOrders.value = []
  uploadMaterial.mockReset().mockResolvedValue({ id: 5 })
  fakeNetwork(() => answered([]))
})

it('stores each file of a batch under its kind, and tells what went wrong with the others', async () => {
  const files = [
    fileOf('证件照.png', { type: 'image/png', megabytes: 6 }),
    fileOf('成绩单.pdf', { megabytes: 6 }),
    fileOf('作品集.zip', { megabytes: 21 }),
    fileOf('一寸照.jpg', { type: 'image/jpeg' }),
    fileOf('证书.pdf'),
  ]
  uploadMaterial.mockImplementation(async ({ file }) => {
    if (file.name === '证书.pdf') throw new Error('空间不足')
    return { id: 5 }
  })
  fakeNetwork(({ body }) =>
    JSON.stringify(body).includes(ID_PHOTO) ? refused(409) : answered(['成绩单']),
  )
  const onCategory = vi.fn<(id: number) => void>()
  const { uploaded, failures } = await uploadAttachments({
    profileId: 1,
    files,
    onFile: () => {},
    onCategory,
  })
  expect(uploaded).toBe(2)
  expect(onCategory).toHaveBeenCalledTimes(1)
  expect(uploadMaterial.mock.calls.map(([upload]) => upload)).toMatchObject([
    { type: 'other', profileId: 1, description: '成绩单' },
    { type: 'photo', profileId: 1, description: '证件照' },
    { description: '资格证书' },
  ])
  expect(summarizeFailures(failures)).toBe(
    '证件照.png：不能超过 5MB；作品集.zip：不能超过 20MB；一寸照.jpg：已上传，分类保存失败，可手动修改；另有 1 项',
  )
})

async function openDialog(more: object = {}) {
  const dialog = mount(MaterialUploadForm, {
    props: { ...resumeUpload, description: '', open: true, ...more },
    attachTo: document.body,
  })
  const press = async (text: string) => {
    await nextTick()
    const buttons = [...document.querySelectorAll<HTMLElement>('[role=dialog] button')]
    buttons.find((button) => button.textContent?.includes(text))!.click()
  }
  const input = await vi.waitFor(() => {
    const found = document.querySelector<HTMLInputElement>('[role=dialog] input[type=file]')
    expect(found).not.toBeNull()
    return found!
  })
  const choose = (...chosen: File[]) => {
    Object.defineProperty(input, 'files', { value: chosen, configurable: true })
    Object.defineProperty(input, 'value', { value: '', writable: true, configurable: true })
    input.dispatchEvent(new Event('change'))
  }
  return { dialog, press, choose }
}
const said = () => toastOrders.value.map((order) => ('title' in order ? order.title : ''))

it.each([
  [fileOf('cv.zip', { type: 'application/zip' }), '文件格式不支持'],
  [fileOf('cv.pdf', { megabytes: 11 }), '文件大小不能超过 10MB'],
  [fileOf('cv.PDF'), '已上传 1 份简历，正在后台解析'],
])('takes or refuses a résumé by its name, kind and size', async (file, words) => {
  const { dialog, press, choose } = await openDialog()
  choose(file)
  await press('开始解析')
  await vi.waitFor(() => expect(said()).toEqual([words]))
  expect(uploadMaterial).toHaveBeenCalledTimes(words.startsWith('已上传') ? 1 : 0)
  dialog.unmount()
})

it('keeps of a broken batch only what is not stored yet', async () => {
  const { dialog, press, choose } = await openDialog({ multiple: true })
  choose(fileOf('a.pdf'), fileOf('b.pdf'), fileOf('c.pdf'))
  uploadMaterial.mockResolvedValueOnce({ id: 1 }).mockRejectedValueOnce(new Error('空间不足'))
  await press('开始解析')
  await vi.waitFor(() => expect(said()).toEqual(['空间不足']))
  const names = () =>
    [...document.querySelectorAll('[role=dialog] li p[title]')].map((p) => p.textContent)
  await vi.waitFor(() => expect(names()).toEqual(['b.pdf', 'c.pdf']))
  expect(dialog.emitted('uploaded')).toHaveLength(1)
  await press('开始解析')
  await vi.waitFor(() => expect(said()[1]).toBe('已上传 2 份简历，正在后台解析'))
  dialog.unmount()
})
