import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { formatClockTime, formatRelativeTime } from './format-time'
import { isAcceptedResumeFile, resumeFileTypesLabel } from './resume-file-types'
import { useUserStore } from './session/user-store'

beforeEach(() => void setActivePinia(createPinia()))

const NOW = new Date(2026, 2, 12, 12).getTime()
const MINUTE = 60_000
const HOUR = 60 * MINUTE

it.each([
  [-5 * MINUTE, '刚刚'],
  [MINUTE - 1, '刚刚'],
  [59 * MINUTE, '59 分钟前'],
  [HOUR, '1 小时前'],
  [24 * HOUR - 1, '23 小时前'],
  [47 * HOUR, '昨天'],
  [48 * HOUR, '2 天前'],
  [7 * 24 * HOUR, '3/5'],
])('tells the age %d', (age, text) => {
  expect(formatRelativeTime(NOW - age, NOW)).toBe(text)
})

it('tells the time of day, and nothing without a time', () => {
  expect(formatClockTime(new Date(2026, 0, 1, 0, 5))).toBe('00:05')
  expect([formatClockTime('soon'), formatRelativeTime(0), formatRelativeTime(null)]).toEqual([
    '',
    '',
    '',
  ])
})

it.each([
  ['简历.PDF', '', true],
  ['README', 'text/markdown', true],
  ['pdf', '', true],
  ['简历.pages', '', false],
])('takes %s as a résumé: %s', (name, type, accepted) => {
  expect(isAcceptedResumeFile({ name, type })).toBe(accepted)
})

it('takes a picture for a résumé where the server reads pictures', () => {
  const picture = { name: '简历.png', type: 'image/png' }
  expect(isAcceptedResumeFile(picture)).toBe(false)
  history.replaceState(null, '', '?pictures=1')
  expect(isAcceptedResumeFile(picture)).toBe(true)
  history.replaceState(null, '', '?')
  useUserStore().userInfo = { uid: 7, readsPictures: true } as never
  expect(isAcceptedResumeFile(picture)).toBe(true)
  expect(resumeFileTypesLabel()).toBe('PDF、Word、图片、TXT、Markdown')
})
