import { expect, test } from 'vitest'
import { z } from 'zod'
import { DomInputAction } from '@/web/model/browsers/dom-input'
import { PageInputAction } from '@/web/model/browsers/page-input'
import { RecordingManifest } from '@/web/model/browsers/recording'
import { AutofillAssessment } from '@/web/model/hosted/admin-task'
import { SkillBody, SkillDescription, SkillName } from './agent-skill'
import { SiteNoteCreate } from './site-note'
import { SkillDraftReject } from './skill-draft'

const nameRule = 'skill 名称只能用小写字母、数字和连字符'
const signRule = '简介里不能有「 #」「: 」，也不能以符号开头'
const note = { title: '日期控件', markdown: '先点年份' }
// The JSON text around the value takes 8 characters.
const metadata = (length: number) => ({ a: 'x'.repeat(length - 8) })
const assessment = { filled: 5, percentage: null, evaluatedAt: 0 }

test.each([
  [SkillName, 'date-picker-2', null],
  [SkillName, 'Date', nameRule],
  [SkillName, 'a--b', nameRule],
  [SkillName, '-a', nameRule],
  [SkillDescription, '填写日期控件时加载：先选年份#1', null],
  [SkillDescription, '- 日期', signRule],
  [SkillDescription, 'site: a', signRule],
  [SkillDescription, '日期 #1', signRule],
  [SkillDescription, '日期\n控件', '简介只能写一行'],
  [SkillBody, 'x'.repeat(20000), null],
  [SkillBody, 'x'.repeat(20001), '正文超过 20000 字：先删掉被取代或重复的写法再保存'],
  [SkillBody, ' \n', '正文不能为空'],
  [SkillDraftReject, { note: ' ' }, '请写驳回原因'],
  [SiteNoteCreate, { ...note, metadata: metadata(16000) }, null],
  [SiteNoteCreate, { ...note, metadata: metadata(16001) }, '识别信息不能超过 16000 字符'],
  [AutofillAssessment, { ...assessment, total: 5 }, null],
  [AutofillAssessment, { ...assessment, total: 4 }, '已填数量不能超过应填数量'],
  [PageInputAction, { type: 'navigate', url: 'HTTPS://a.cn' }, null],
  [PageInputAction, { type: 'navigate', url: 'file:///etc/passwd' }, '仅支持网页地址'],
  [PageInputAction, { type: 'navigate', url: 'a.cn' }, '仅支持网页地址'],
])('a value is checked: %#', (schema, value, message) => {
  expect(schema.safeParse(value).error?.issues.map((issue) => issue.message) ?? []).toEqual(
    message === null ? [] : [message],
  )
})

test('what is left out is filled in', () => {
  expect(SiteNoteCreate.parse(note)).toEqual({ ...note, kind: 'site', metadata: {} })
  const key = { type: 'key', key: 'a', keyCode: 65 }
  expect(PageInputAction.parse(key)).toEqual({ ...key, modifiers: 0 })
  const manifest = { taskId: 't', sessionId: 's', segment: '1', status: 'ended', codec: 'gzip' }
  const times = { startedAt: '2026-12-31', endedAt: '2026-12-31' }
  expect(RecordingManifest.parse({ ...manifest, ...times })).toEqual({
    ...manifest,
    ...times,
    chunks: [],
  })
})

test.each([
  [{ type: 'key', id: 1, key: 'F5' }],
  [{ type: 'frameWheel', id: 1, x: 0, y: 0, deltaX: 0, deltaY: 0 }],
  [{ type: 'scroll', id: 1, x: -1, y: 0 }],
])('the mirrored page refuses %j', (action) => {
  expect(DomInputAction.safeParse(action).success).toBe(false)
})

test('an agent can be told what a note holds', () => {
  expect(z.toJSONSchema(SiteNoteCreate, { io: 'input' }).required).toEqual(['title', 'markdown'])
})
