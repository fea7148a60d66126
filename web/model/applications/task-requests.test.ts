import { expect, test } from 'vitest'
import { ApplicationTask } from './task'
import {
  CreateTaskRequest,
  SendTaskMessageRequest,
  TaskDetailsEdit,
  TaskListQuery,
} from './task-requests'

test.each([
  [CreateTaskRequest, { url: 'https://a.cn' }, ''],
  [CreateTaskRequest, { positionId: 3 }, ''],
  [CreateTaskRequest, {}, 'positionId: positionId 或 url 至少提供一个'],
  [SendTaskMessageRequest, { message: ` ${'a'.repeat(4000)} ` }, ''],
  [SendTaskMessageRequest, { message: ' ', attachmentIds: [1] }, ''],
  [SendTaskMessageRequest, { message: ' ', attachmentIds: [] }, 'message: 请输入消息或添加附件'],
  [TaskDetailsEdit, { company: 'A', jobPosition: '' }, ''],
  [TaskDetailsEdit, { company: ' ', jobPosition: '' }, 'company: 请输入公司名称'],
  [
    TaskDetailsEdit,
    { company: 'A', jobPosition: 'a'.repeat(201) },
    'jobPosition: 岗位名称最多 200 字',
  ],
])('a request is checked: %#', (schema, body, failure) => {
  const [issue] = schema.safeParse(body).error?.issues ?? []
  expect(issue ? `${issue.path.join('.')}: ${issue.message}` : '').toBe(failure)
})

test('a list query reads its numbers from text', () => {
  expect(TaskListQuery.parse({ page: '2' })).toEqual({ page: 2, pageSize: 20 })
  expect(TaskListQuery.safeParse({ pageSize: '501' }).success).toBe(false)
})

test('a task says whether it waits for something', () => {
  const row = {
    id: 't',
    uid: 1,
    status: 'IDLE',
    createdAt: 0,
    updatedAt: 0,
    pendingSubmission: null,
  }
  expect(ApplicationTask.safeParse(row).success).toBe(false)
  expect(ApplicationTask.parse({ ...row, attention: null, secret: 1 })).toEqual({
    ...row,
    attention: null,
    reviewUnreadAt: null,
    createdAt: new Date(0),
    updatedAt: new Date(0),
  })
})
