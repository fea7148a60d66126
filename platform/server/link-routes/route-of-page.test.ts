import { expect, it } from 'vitest'
import { namesOn } from './route-of-page'

const page = {
  url: 'https://bank.example/#/apply',
  status: 200,
  title: '某某银行人才招聘',
  text: '',
  headings: [],
  largest: [],
  buttons: [],
  links: [],
  strangers: [],
  posting: { employer: '', job: '' },
  asksPassword: false,
  fields: 5,
}

it.each([
  ['网上报名 — 柜面服务岗（分行）', '柜面服务岗（分行）'],
  ['申请职位：前端开发工程师', '前端开发工程师'],
  ['总行岗位', ''],
  ['应聘人员登记表', ''],
  ['上传简历', ''],
])('names the job on whose page stands %s', (heading, job) => {
  expect(namesOn({ ...page, headings: [heading] })).toMatchObject({ job })
})
