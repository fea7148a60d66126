import { expect, it } from 'vitest'
import { applicationTask } from '@/web/model/testing'
import { latestTaskByUrl, positionKeys } from './application-records'

const url = 'https://jobs.example/1'
const at = (day: number) => `2026-12-0${day}T08:00:00.000Z`

it('lets a task under way speak for an address, else the newest', () => {
  const old = applicationTask({ id: 'old', url: `${url}/`, status: 'IDLE', createdAt: at(1) })
  const done = applicationTask({ id: 'done', url, status: 'SUCCEEDED', createdAt: at(2) })
  const closed = applicationTask({ id: 'closed', url, status: 'CLOSED', createdAt: at(3) })
  const same = applicationTask({ id: 'same', url, status: 'CLOSED', createdAt: at(3) })
  const none = applicationTask({ id: 'none' })
  const chosen = (...tasks: (typeof old)[]) =>
    [...latestTaskByUrl([...tasks, none])].map(([, { id }]) => id)
  expect(chosen(closed, old, done)).toEqual(['old'])
  expect(chosen(done, closed, same)).toEqual(['closed'])
})

it('knows a position by its job, its address or its name', () => {
  const position = { jobId: 7, url, companyName: '青禾', title: '前端' }
  expect(positionKeys(position)).toEqual(['id:7', `url:${url}`, 't:青禾|前端'])
  expect(positionKeys({ ...position, jobId: null, url: '' })).toEqual(['t:青禾|前端'])
})
