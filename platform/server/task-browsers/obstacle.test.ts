import { expect, it } from 'vitest'
import { AttentionTodo } from '@/web/model/attention'
import { obstacleOn } from './obstacle'

const page = { title: '', problem: '', puzzle: null, fields: [], buttons: [] }
const puzzle = { x: 0.2, y: 0.1, width: 0.3, height: 0.5, viewportWidth: 1280, viewportHeight: 800 }
const login = { ...page, place: 'login' } as const
const verification = { ...page, place: 'verification', puzzle } as const
const form = { ...page, place: 'form', problem: '请填写：姓名' } as const

it.each([
  { view: login, done: undefined, todo: { kind: 'action', checkResult: undefined } },
  { view: login, done: 'login', todo: { checkResult: 'not_logged_in' } },
  {
    view: { ...login, problem: '手机号或密码不正确' },
    done: 'login',
    todo: { nextStep: expect.stringContaining('手机号或密码不正确') },
  },
  { view: login, done: 'verification', todo: { checkResult: 'session_lost' } },
  { view: verification, done: 'login', todo: { kind: 'verification', checkResult: undefined } },
  { view: verification, done: 'verification', todo: { checkResult: 'verification_required' } },
  { view: { ...page, place: 'other' }, done: undefined, todo: { action: '手动操作打开申请表' } },
  { view: form, done: undefined, isStuck: true, todo: { action: '自行填写必填内容' } },
] as const)('leaves $view.place to the user after $done', ({ view, done, todo, ...more }) => {
  const obstacle = obstacleOn({ view, filled: 0, isStuck: false, ...more }, done)
  const times = { id: crypto.randomUUID(), createdAt: new Date().toISOString() }
  // The words must be ones that a to-do may have.
  const known = AttentionTodo.parse({ ...obstacle?.todo, ...times })
  expect({ checkResult: undefined, ...known }).toMatchObject(todo)
})
