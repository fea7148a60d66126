import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import { uploadCalls } from '@/web/model/calls/uploads'
import { createTaskFiles } from './task-files'

it('applies with the résumé that the profile has chosen, whatever a picture in the chat is called', async () => {
  const server = testServer()
  const token = await server.signIn()
  const url = 'https://campus.example/jobs/1'
  const { id } = await server.apiOf(taskCalls, token).create({ body: { url } })
  const file = new File(['-'], '简历截图.png')
  const picture = await server.apiOf(uploadCalls, token).upload({ form: { file } })
  const body = { message: '这里写错了', attachmentIds: [picture.id] }
  await server.apiOf(taskConversationCalls, token).say({ id, body })
  const files = createTaskFiles(server).filesFor(server.store.tasks.find(id)!)
  expect(files.map(({ name }) => name)).toEqual([
    '林一舟-前端开发.pdf',
    '简历截图.png',
    '本科成绩单.pdf',
  ])
})
