import { expect, test } from 'vitest'
import type { z } from 'zod'
import {
  defaultProfileName,
  JobPreferences,
  OnboardingPreferences,
} from '@/web/model/jobs/job-preferences'
import { OnboardingAction, OnboardingProfileRequest } from './onboarding'
import { OnboardingProgress, shouldRedirectToOnboarding } from './onboarding-progress'
import { quickProfileToProfile } from './quick-profile-to-profile'

const failures = (schema: z.ZodType, value: unknown) =>
  schema.safeParse(value).error?.issues.map((issue) => [issue.path.join('.'), issue.message]) ?? []

const quickProfile = { name: '林一', phone: ' 13800138000 ', school: '兰州大学', major: '统计学' }
const preferences = { positions: ['产品经理'], recruitTypes: ['campus'] }

test.each([
  [JobPreferences, { salaryMinK: 30, salaryMaxK: 20 }, [['salaryMaxK', '薪资下限不能高于上限']]],
  [JobPreferences, { salaryMinK: 30, salaryMaxK: null }, []],
  [
    OnboardingPreferences,
    { salaryMinK: 30, salaryMaxK: 20 },
    [
      ['salaryMaxK', '薪资下限不能高于上限'],
      ['positions', '请选择至少一个意向职位'],
      ['recruitTypes', '请选择招聘类型'],
    ],
  ],
  [OnboardingAction, { action: 'choose_route' }, [['route', '缺少操作参数']]],
  [OnboardingAction, { action: 'dismiss', jobId: 3 }, [['jobId', '此操作不接受该参数']]],
  [OnboardingAction, { action: 'collapse', collapsed: false }, []],
  [
    OnboardingProfileRequest,
    { materialId: 3, quickProfile, preferences },
    [['materialId', '上传简历和快速档案不能同时提供']],
  ],
  [OnboardingProfileRequest, { materialId: null, preferences }, []],
])('case %#', (schema, value, expected) => {
  expect(failures(schema, value)).toEqual(expected)
})

test('positions are counted before repeated ones are dropped', () => {
  expect(JobPreferences.parse({ positions: ['a', 'b', ' a', 'c', 'd'] }).positions).toEqual([
    'a',
    'b',
    'c',
    'd',
  ])
  expect(JobPreferences.safeParse({ positions: ['a', 'b', 'a', 'c', 'd', 'e'] }).success).toBe(
    false,
  )
})

test.each([
  [['产品经理'], ['campus', 'intern'], '产品经理 - 校招/实习'],
  [[], [], '我的档案 - 求职'],
  [['长'.repeat(30)], ['social'], `${'长'.repeat(15)} - 社招`],
] as const)('%j and %j name a profile %s', (positions, recruitTypes, name) => {
  const made = defaultProfileName({ positions: [...positions], recruitTypes: [...recruitTypes] })
  expect(made).toBe(name)
})

test('a quick profile becomes a profile of version 2', () => {
  const profile = quickProfileToProfile(quickProfile)
  expect(profile).toMatchObject({
    profile_schema_version: 2,
    basic_info: { name: '林一', phone_number: '13800138000' },
    education_background: [{ school: '兰州大学', major: '统计学', degree: '' }],
    work_experience: [],
  })
  expect(profile).not.toHaveProperty('supplementary')
  const told = quickProfileToProfile({ ...quickProfile, experience: '实习三个月' })
  expect(told.supplementary).toMatchObject({ content: '实习三个月' })
  expect(() => quickProfileToProfile({ ...quickProfile, phone: '12800138000' })).toThrow(
    '请输入有效手机号',
  )
})

const at = '2026-12-31T08:00:00Z'

test.each([
  [{}, 'demo', 'onboarding'],
  [{ profileCreatedAt: at }, 'demo', null],
  [{ profileCreatedAt: at }, 'jobs', 'onboarding'],
  [{ profileCreatedAt: at }, 'settings', null],
  [{ deferredAt: at }, 'jobs', null],
  [{ applicationFocusedAt: at }, 'jobs', null],
])('with %j the page %s leads to %s', (reached, route, target) => {
  const progress = OnboardingProgress.parse({ version: 1, startedAt: at, ...reached })
  expect(shouldRedirectToOnboarding(progress, route)).toBe(target)
})
