import { expect, test } from 'vitest'
import {
  type ApplyType,
  isEmailOnlyJob,
  isWebsiteApplyJob,
  normalizeHongKongCity,
} from './job-vocabulary'

test.each<[ApplyType[], boolean, boolean]>([
  [['website', 'email'], true, false],
  [['email'], false, true],
  [['qr'], false, false],
])('a job that takes applications by %j', (applyTypes, byWebsite, byEmailOnly) => {
  expect(isWebsiteApplyJob({ applyTypes })).toBe(byWebsite)
  expect(isEmailOnlyJob({ applyTypes })).toBe(byEmailOnly)
})

test.each([
  [' hong kong sar ', '中国香港'],
  ['香港岛', '香港岛'],
  [' 深圳', ' 深圳'],
])('the city %j is %j', (city, name) => {
  expect(normalizeHongKongCity(city)).toBe(name)
})
