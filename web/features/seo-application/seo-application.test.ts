import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, inject, type Ref, type VNode } from 'vue'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { seoApplyOrderKey, seoJobSelection } from '@/web/core/tracking/seo-embed'
import { hallJob } from '@/web/features/job-hall/testing'
import SeoApplication from './SeoApplication.vue'

const uploadMaterial = vi.hoisted(() => vi.fn<() => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial }))

const redirect = '/dashboard/apply-job/12?from=seo'
const detail = {
  rawFields: {},
  description: '<p>写前端</p>',
  emailSubjectRule: null,
  applyNote: null,
}
let told: { type: string; step?: string; path?: string }[]
let refusesChoice: boolean
let page: VueWrapper

beforeAll(() => import('@/web/core/session/user-store'), 60_000)
beforeEach(() => {
  setActivePinia(createPinia())
  seoJobSelection.clear()
  told = []
  refusesChoice = false
  vi.spyOn(window.parent, 'postMessage').mockImplementation((message) => void told.push(message))
  uploadMaterial.mockReset().mockResolvedValue({ id: 5 })
  fakeNetwork(({ path }) => {
    if (path.startsWith('/public/jobs') || /jobs\/12/.test(path)) {
      return answered({ ...hallJob({ id: 12 }), ...detail })
    }
    if (path === '/user/info') return answered({ user: { uid: 7, phone: '13800138000' } })
    if (path === '/profiles')
      return answered([{ id: 3, uid: 7, name: '档案', hasData: true, activeResumeId: null }])
    if (path.endsWith('/active-resume') && refusesChoice) return refused(500)
    if (path.startsWith('/user/onboarding'))
      return answered({ enabled: false, progress: null, profileName: null, resume: null })
    return answered({ id: 1 })
  })
})
afterEach(() => page.unmount())

const loginButton = '<button @click="params.done()">登录</button>'
async function open(deviceId: string, login?: string, form: string | (() => VNode) = loginButton) {
  localStorage.setItem('device_id', deviceId)
  if (login) useUserStore().setToken(login)
  page = mount(SeoApplication, {
    props: { jobId: 12, redirect, preview: false },
    slots: { login: form },
  })
  await vi.waitFor(() => expect(page.text()).toContain('前端开发工程师'))
}

const steps = () => told.flatMap(({ step }) => step ?? [])
const press = async (name: string) => {
  await page
    .findAll('button')
    .find((one) => one.text().includes(name))!
    .trigger('click')
  await flushPromises()
}
async function choose(size: number, name = '简历.pdf') {
  const file = new File([], name)
  Object.defineProperty(file, 'size', { value: size })
  const input = page.get('input[type=file]')
  Object.defineProperty(input.element, 'files', { value: [file], configurable: true })
  await input.trigger('change')
}

it('asks one visitor for the login first and the other for the résumé', async () => {
  await open('device-b')
  expect(page.text()).toContain('登录后继续投递')
  page.unmount()
  seoJobSelection.clear()
  await open('device-a')
  expect(page.text()).toContain('选择简历，或拖到这里')
})

it('tells the login form inside which order its visitor has got', async () => {
  let order: Ref<unknown> | undefined
  const LoginForm = defineComponent(() => {
    order = inject(seoApplyOrderKey)
    return () => null
  })
  await open('device-b', undefined, () => h(LoginForm))
  expect(order?.value).toMatchObject({ variant: 'auth_first' })
})

it('takes a résumé of exactly ten megabytes, nothing larger and no archive', async () => {
  await open('device-a')
  told = []
  await choose(10_485_761)
  expect(page.text()).toContain('简历不能超过 10 MB')
  await choose(10, '简历.zip')
  expect(page.text()).toContain('支持 PDF、Word、TXT、Markdown')
  await choose(10_485_760)
  expect(page.text()).toContain('点击更换')
  expect(steps()).toEqual(['resume_rejected', 'resume_rejected', 'resume_selected'])
})

it('hands a signed-in visitor over, and uploads the résumé once however often it is tried', async () => {
  seoJobSelection.select(12, new File(['x'], '简历.pdf'))
  refusesChoice = true
  await open('device-a', 'mine')
  await vi.waitFor(() => expect(page.text()).toContain('投递附件暂时未能确认'))
  refusesChoice = false
  await press('下一步')
  const end = { type: 'vandu-seo-continue', path: redirect }
  await vi.waitFor(() => expect(told.at(-1)).toEqual(end))
  expect(uploadMaterial).toHaveBeenCalledTimes(1)
  expect(steps().slice(-2)).toEqual(['authenticated', 'application_handoff'])
})

it('ends without a word when its visitor signs out while the résumé is on its way', async () => {
  let fail: (reason: Error) => void = () => {}
  uploadMaterial.mockReturnValue(new Promise((_, reject) => (fail = reject)))
  seoJobSelection.select(12, new File(['x'], '简历.pdf'))
  await open('device-b', 'mine')
  await vi.waitFor(() => expect(uploadMaterial).toHaveBeenCalled())
  useUserStore().clearSession()
  fail(new Error('登录已过期'))
  await flushPromises()
  expect(page.find('[role=alert]').exists()).toBe(false)
  expect(steps()).not.toContain('continuation_failed')
})
