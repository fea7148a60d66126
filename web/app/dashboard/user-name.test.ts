import { expect, it } from 'vitest'
import { nameUser } from './user-name'

it.each([
  [{ nickName: '林一舟', phone: '138', email: 'a@b.example' }, '林一舟', '138'],
  [{ nickName: '', phone: '138' }, '138', '个人账户'],
  [{ email: 'a@b.example' }, 'a@b.example', '个人账户'],
  [{}, '用户 7', ''],
])('names the user %o', (known, name, detail) => {
  expect(nameUser({ uid: 7, ...known })).toEqual({ name, detail })
})
