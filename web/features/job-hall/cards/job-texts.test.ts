import { expect, it } from 'vitest'
import { hallJob } from '@/web/features/job-hall/testing'
import {
  abbreviateCompany,
  formatGraduationYears,
  formatJobExperience,
  formatJobMajors,
  formatLastSeen,
  formatPublication,
  formatRecruitingStatus,
  shanghaiDate,
} from './job-texts'
import { matchGrade } from './match-grade'

it.each([
  [{ yearsMin: 3, yearsMax: 3 }, '3 年'],
  [{ yearsMin: 1, yearsMax: 3 }, '1–3 年'],
  [{ yearsMin: 0, yearsMax: 2 }, '0–2 年'],
  [{ yearsMax: 2 }, '2 年以内'],
  [{ yearsMin: 5 }, '5 年及以上'],
  [{}, '经验未注明'],
  [{ experienceLevel: 'fresh', yearsMin: 1 }, '应届／无经验'],
  [{ experienceLevel: 'unlimited' }, '经验不限'],
  [{ experienceRequirement: '有实习者优先', yearsMin: 3 }, '有实习者优先'],
])('says for the experience %o: %s', (fields, text) => {
  expect(formatJobExperience(hallJob(fields))).toBe(text)
})

// 17:00 in London is the next day in China.
const now = new Date('2026-12-30T17:00:00Z')
const dated = (deadline: string | null) => ({ deadline: { policy: 'dated', deadline } })
it.each([
  [{ status: 'closed', ...dated('2027-01-01') }, '已停止招聘'],
  [dated('2026-12-31'), '在招 · 2026-12-31 截止'],
  [dated('2026-12-30T23:00:00Z'), '截止日期 2026-12-30 已过，来源页仍在展示'],
  [dated(null), '在招'],
  [{ deadline: { policy: 'until_filled' } }, '在招 · 招满即止'],
  [{ deadline: { policy: 'toString' } }, '在招'],
  [{}, '在招'],
])('says for the deadline %o: %s', (fields, text) => {
  expect(formatRecruitingStatus(hallJob(fields), now)).toBe(text)
})

it.each([
  ['2025-01-01T20:00:00', '2025-01-02'],
  ['2025-01-01T20:00:00+08:00', '2025-01-01'],
  ['2025-01-01T15:59:59Z', '2025-01-01'],
  ['昨天', null],
  ['', null],
])('finds the day in China of "%s": %s', (text, day) => {
  expect(shanghaiDate(text)).toBe(day)
})

it('says what a job states of majors, cohorts and days, and what it does not', () => {
  const silent = hallJob()
  expect(formatJobMajors(silent)).toBe('专业未注明')
  expect(formatJobMajors(hallJob({ major: ['数学', '统计'] }))).toBe('数学、统计')
  expect(formatGraduationYears(silent)).toBe('届别未注明')
  expect(formatGraduationYears(hallJob({ graduationYears: [2026, 2027] }))).toBe(
    '2026 届 / 2027 届',
  )
  expect(formatPublication(silent)).toBe('发布日期未标注')
  const found = hallJob({ firstSeenAt: '2026-12-01T20:00:00', lastSeenAt: '2026-12-30T20:00:00' })
  expect(formatPublication(found)).toBe('2026-12-02 收录 · 发布日期未标注')
  expect(formatLastSeen(found)).toBe('2026-12-31，来源页仍在发布')
})

it('shortens an employer to what tells it from others', () => {
  const names = ['北京星河科技', '上海', '青禾', '中国中铁']
  expect(names.map(abbreviateCompany)).toEqual(['星河', '上海', '青禾', '中铁'])
})

it.each([
  [79.6, 80, '高度匹配'],
  [79.4, 79, '较好匹配'],
  [45, 45, '一般匹配'],
  [140, 100, '高度匹配'],
  [undefined, 0, '匹配较低'],
  [Number.NaN, 0, '匹配较低'],
])('grades %s as %i, %s', (score, value, text) => {
  expect(matchGrade(score)).toMatchObject({ value, text })
})
