import { expect, it } from 'vitest'
import { jobChanges, jobOn } from './form-job'

const site = 'https://site.example'
const back = ['网上申请 - 招聘系统', '应聘职位：后端开发工程师', '研发平台']

it.each<[string, string[], boolean]>([
  ['/apply', back, true],
  ['/apply', ['首页 > 校园招聘 > 后端开发工程师'], true],
  ['/apply', ['申请后端开发工程师'], true],
  ['/apply', ['（应聘职位：后端开发工程师）'], true],
  ['/apply', ['应聘职位：前端开发工程师', '研发平台'], false],
  ['/apply', ['应聘职位：高级后端开发工程师'], false],
  ['/apply?posId=20270102', back, true],
  ['/apply?posId=20270101&step=5&t=1798757705', back, true],
])('knows the opening again at %s with %j: %s', (path, texts, isSame) => {
  const was = jobOn(`${site}/apply?t=1798750000`, back, '后端开发工程师')
  expect(jobChanges(was, jobOn(site + path, texts, '后端开发工程师')).length === 0).toBe(isSame)
})

it.each([
  ['/position/7401/apply', '/position/7402/apply', false],
  ['/apply/main.do?posId=20270101&step=1', '/apply/main.do?posId=20270102&step=1', false],
  ['/index.html#/post/HQ202701', '/index.html#/post/HQ202702', false],
  ['/jobs/7401/step/4', '/jobs/7401/step/5', true],
  ['/jobs/7401', '/applications/88123', true],
])('tells openings apart by their addresses: %s, %s: %s', (one, other, isSame) => {
  const [was, is] = [one, other].map((path) => jobOn(site + path, back, '后端开发工程师'))
  expect(jobChanges(was!, is!).length === 0).toBe(isSame)
})
