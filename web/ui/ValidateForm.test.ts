import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { z } from 'zod'
import UiField from './UiField.vue'
import UiInput from './UiInput.vue'
import ValidateForm from './ValidateForm.vue'

const schema = z.object({
  phone: z.string().min(1, '请输入手机号').length(11, '手机号应为 11 位'),
  address: z.object({ city: z.string().min(1, '请选择城市') }),
})

interface Form {
  formData: { phone: string; address: { city: string } }
  formErrors: Record<string, string>
  validate: (quiet?: boolean) => boolean
  isValid: boolean
}

function open(initialValues = { phone: '', address: { city: '' } }) {
  let form!: Form
  const wrapper = mount(ValidateForm, {
    props: { schema, initialValues },
    slots: {
      default: (given: unknown) => {
        form = given as Form
        return JSON.stringify([form.formErrors, form.isValid])
      },
    },
  })
  return { wrapper, form: () => form }
}

describe('ValidateForm', () => {
  beforeEach(() => {
    vi.spyOn(console, 'info').mockImplementation(() => {})
  })
  afterEach(() => {
    vi.restoreAllMocks()
  })

  it('shows errors only when asked, and takes each back once its field is mended', async () => {
    const { form } = open()
    form().formData.address.city = '上海'
    await nextTick()
    expect(form().formErrors).toEqual({})

    form().formData.address.city = ''
    expect(form().validate()).toBe(false)
    // A later issue of the same field takes the place of an earlier one.
    expect(form().formErrors).toEqual({ phone: '手机号应为 11 位', address: '请选择城市' })

    form().formData.address.city = '杭州'
    form().formData.phone = '138'
    await nextTick()
    expect(form().formErrors).toEqual({ phone: '手机号应为 11 位' })
    expect(form().isValid).toBe(false)

    form().formData.phone = '13800138000'
    await nextTick()
    expect(form().formErrors).toEqual({})
    expect(form().isValid).toBe(true)
  })

  it('keeps the first message of a field that goes on failing in another way', async () => {
    const { form } = open({ phone: '138', address: { city: '上海' } })
    form().validate()
    form().formData.phone = ''
    await nextTick()
    expect(form().formErrors.phone).toBe('手机号应为 11 位')
  })

  it('writes into the record it was given and starts afresh with another one', async () => {
    const record = { phone: '138', address: { city: '上海' } }
    const { wrapper, form } = open(record)
    form().validate()
    form().formData.phone = '139'
    expect(record.phone).toBe('139')

    await wrapper.setProps({ initialValues: { phone: '13800138000', address: { city: '上海' } } })
    expect(form().formErrors).toEqual({})
    expect(form().isValid).toBe(false)
    expect(form().formData.phone).toBe('13800138000')
  })

  it('never submits the page', () => {
    const { wrapper } = open()
    const event = new Event('submit', { cancelable: true })
    wrapper.element.dispatchEvent(event)
    expect(event.defaultPrevented).toBe(true)
  })

  it('leads to the first field that is refused, be it by a rule of the form’s owner', async () => {
    const own = ref<string>()
    const wrapper = mount(ValidateForm, {
      attachTo: document.body,
      props: { schema, initialValues: { phone: '13800138000', address: { city: '' } } },
      slots: {
        default: () =>
          ['phone', 'address'].map((name) =>
            h(UiField, { label: name, error: own.value }, () => h(UiInput, { name })),
          ),
      },
    })
    ;(wrapper.vm as unknown as Pick<Form, 'validate'>).validate()
    own.value = '请核对'
    await vi.waitFor(() => expect(document.activeElement?.getAttribute('name')).toBe('phone'))
    wrapper.unmount()
  })
})
