import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import MessageResponse from './MessageResponse.vue'

const hostile = `<script>window.ran = 1</script>
<img src="https://evil.example/1.png" onerror="window.ran = 2">

[a](javascript:alert) [b](file:///etc/passwd) [c](data:text/html,x) [d](ms-settings:x) [e](/logout)
[好](https://ok.example/) [档案](/dashboard/profile) [f](//dashboard.example) [g](/dashboard\\..\\logout)

![图](https://evil.example/2.png) ![图](javascript:alert)

<iframe src="https://evil.example/3"></iframe>`

test('a reply fetches, opens and runs nothing unasked', async () => {
  const wrapper = mount(MessageResponse, { props: { content: hostile } })
  expect(wrapper.findAll('script, img, iframe, [onerror]')).toHaveLength(0)
  const links = wrapper.findAll('a').map((link) => link.attributes('href'))
  expect(links.filter((href) => !href?.startsWith('https://'))).toEqual(['/dashboard/profile'])
  expect(wrapper.text()).toContain('a b c d e')

  await wrapper.get('button').trigger('click')
  expect(wrapper.findAll('img').map((image) => image.attributes('src'))).toEqual([
    'https://evil.example/2.png',
  ])
})

test('text between the tags wins, and the look is the caller’s to add to', () => {
  const wrapper = mount(MessageResponse, {
    props: { content: '一', reasoning: true },
    attrs: { class: 'mt-2' },
    slots: { default: '**二**' },
  })
  expect(wrapper.get('strong').text()).toBe('二')
  expect(wrapper.classes()).toEqual(['chat-response', 'chat-response-reasoning', 'mt-2'])
})
