import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import TaskChatComposer from './TaskChatComposer.vue'

const open = (props = {}) =>
  mount(TaskChatComposer, {
    props: { attachments: [], activityLabel: '', draft: '你好', ...props },
  })

test('blanks alone are not sent, neither by key nor by button', async () => {
  const composer = open({ draft: '  ' })
  await composer.find('textarea').trigger('keydown', { key: 'Enter' })
  expect(composer.find('[aria-label="发送消息"]').attributes()).toHaveProperty('disabled')
  await composer.setProps({ draft: '你好' })
  await composer.find('textarea').trigger('compositionstart')
  await composer.find('textarea').trigger('keydown', { key: 'Enter' })
  expect(composer.emitted('submit')).toBeUndefined()
  await composer.find('textarea').trigger('compositionend')
  await composer.find('textarea').trigger('keydown', { key: 'Enter' })
  expect(composer.emitted('submit')).toHaveLength(1)
})

test('dropped files never open in the browser and are taken only when sending is possible', async () => {
  const file = new File(['a'], 'a.txt')
  const drop = () => {
    const event = new Event('drop', { cancelable: true })
    return Object.assign(event, { dataTransfer: { files: [file] } })
  }
  const composer = open({ canSend: false })
  const refused = drop()
  composer.element.dispatchEvent(refused)
  expect(refused.defaultPrevented).toBe(true)
  expect(composer.emitted('add-attachments')).toBeUndefined()
  await composer.setProps({ canSend: true })
  composer.element.dispatchEvent(drop())
  expect(composer.emitted('add-attachments')).toEqual([[[file]]])
})

test('while stopping, nothing can be pressed', async () => {
  const composer = open({ canStop: false, stopping: true, running: true })
  await composer.find('[aria-label="停止操作"]').trigger('click')
  expect(composer.emitted()).not.toHaveProperty('stop')
  await composer.setProps({ canStop: true, stopping: false, draft: '' })
  await composer.find('[aria-label="停止操作"]').trigger('click')
  expect(composer.emitted('stop')).toHaveLength(1)
})
