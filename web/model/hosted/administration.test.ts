import { expect, test } from 'vitest'
import { AdminUserQuery } from './administration'

test.each([
  [{}, { page: 1, pageSize: 50 }],
  [
    { page: null, pageSize: '', search: '  ' },
    { page: 1, pageSize: 50 },
  ],
  [
    { page: '2', pageSize: '100', search: ' 林 ' },
    { page: 2, pageSize: 100, search: '林' },
  ],
  [{ page: '0' }, undefined],
  [{ pageSize: '101' }, undefined],
])('the user query %j reads %j', (query, checked) => {
  expect(AdminUserQuery.safeParse(query).data).toEqual(checked)
})
