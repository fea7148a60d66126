import { expect, it, test } from 'vitest'
import { applicationTask } from '@/web/model/testing'
import {
  filterAndSortPositions,
  latestTasks,
  nextMilestones,
  type PositionFilter,
} from './position-filters'
import { positionEvent, savedPosition } from './testing'

const now = new Date('2026-10-01T12:00').getTime()
const updatedAt = (day: string) => new Date(`2026-09-${day}T12:00`)
const positions = [
  savedPosition({ id: 1, companyName: '乙公司', updatedAt: updatedAt('20') }),
  savedPosition({ id: 2, companyName: '甲公司', status: 'APPLIED', updatedAt: updatedAt('24') }),
  savedPosition({ id: 3, companyName: '丙公司', city: 'Remote', updatedAt: updatedAt('30') }),
]
const events = [positionEvent({ startsAt: new Date('2026-10-02T10:00') })]
const facts = {
  now,
  tasks: latestTasks([applicationTask({ positionId: 3, status: 'IDLE' })]),
  milestones: nextMilestones(positions, events, now),
}

test.each<[Partial<PositionFilter>, number[]]>([
  [{}, [3, 2, 1]],
  [{ sort: 'company' }, [3, 2, 1]],
  [{ sort: 'upcoming' }, [1, 3, 2]],
  [{ attention: 'reply' }, [3]],
  [{ attention: 'soon' }, [1]],
  [{ attention: 'stale' }, [2]],
  [{ query: ' REMOTE ' }, [3]],
  [{ stage: 'APPLIED' }, [2]],
])('%j shows %j', (change, ids) => {
  const filter = { query: '', stage: 'all', attention: 'all', sort: 'updated', ...change } as const
  expect(filterAndSortPositions(positions, filter, facts).map(({ id }) => id)).toEqual(ids)
})

it('links the application that waits or runs, else the newest', () => {
  const task = (id: string, status: 'IDLE' | 'CLOSED' | 'SUCCEEDED', hour: number) =>
    applicationTask({ id, status, positionId: 1, updatedAt: `2026-10-01T0${hour}:00:00Z` })
  const ended = [task('old', 'CLOSED', 1), task('new', 'SUCCEEDED', 3)]
  expect(latestTasks(ended).get(1)?.id).toBe('new')
  expect(latestTasks([...ended, task('waits', 'IDLE', 2)]).get(1)?.id).toBe('waits')
})
