import { beforeEach, expect, it, vi } from 'vitest'
import { userCalls } from '@/web/model/calls/accounts'
import type { Call } from '@/web/model/calls/call'
import { emailApplicationCalls } from '@/web/model/calls/email-applications'
import { feedbackCalls } from '@/web/model/calls/feedback'
import { jobHallFilterCalls } from '@/web/model/calls/job-hall-filters'
import { jobCalls } from '@/web/model/calls/jobs'
import { loginCalls } from '@/web/model/calls/login'
import { materialCalls } from '@/web/model/calls/materials'
import { noticeCalls } from '@/web/model/calls/notices'
import { onboardingCalls } from '@/web/model/calls/onboarding'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { preparationCalls } from '@/web/model/calls/preparations'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profileFileCalls } from '@/web/model/calls/profile-files'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'
import { profileCalls } from '@/web/model/calls/profiles'
import { questionCalls } from '@/web/model/calls/questions'
import { reportCalls } from '@/web/model/calls/reports'
import { resumeDraftCalls } from '@/web/model/calls/resume-drafts'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { taskReplayCalls, taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'
import {
  linkRouteCalls,
  taskAttentionCalls,
  taskCalls,
  taskConversationCalls,
} from '@/web/model/calls/tasks'
import { browserRegionCalls, choiceCalls, telemetryCalls } from '@/web/model/calls/telemetry'
import { uploadCalls } from '@/web/model/calls/uploads'
import { wechatBindingCalls, wechatLoginCalls } from '@/web/model/calls/wechat'
import { send } from './api-client'
import { fakeNetwork } from './fake-network'

const tables = {
  browserRegionCalls,
  choiceCalls,
  emailApplicationCalls,
  feedbackCalls,
  jobCalls,
  jobHallFilterCalls,
  linkRouteCalls,
  loginCalls,
  materialCalls,
  noticeCalls,
  onboardingCalls,
  positionCalls,
  positionEventCalls,
  positionTimelineCalls,
  preparationCalls,
  profileCalls,
  profileContentCalls,
  profileFileCalls,
  profilePreferenceCalls,
  questionCalls,
  reportCalls,
  resumeDraftCalls,
  taskAttentionCalls,
  taskBrowserCalls,
  taskCalls,
  taskConversationCalls,
  taskReplayCalls,
  taskReviewCalls,
  taskShareCalls,
  telemetryCalls,
  uploadCalls,
  userCalls,
  wechatBindingCalls,
  wechatLoginCalls,
}

const at = '2026-11-12T09:00:00Z'
const uuid = '11111111-2222-4333-8444-555555555555'
const secret = 'x'.repeat(32)
/** What a later version of the server may put into any list. */
const odd = { type: 'unheard-of' }

// Only what a server always says. The rest is missing, null, empty or a word of a later version.
const task = { id: uuid, uid: 7, status: 'new', closedReason: 'new', createdAt: at, updatedAt: at }
const message = {
  id: 'm',
  taskId: uuid,
  turn: 0,
  seq: 0,
  role: 'new',
  type: 'new',
  content: { type: 'new', text: '', delivery: 'new' },
  createdAt: at,
}
const profile = { id: 1, uid: 7, name: '档案', hasData: true, completenessScore: 300 }
const job = {
  id: 1,
  title: '工程师',
  company: '云杉',
  experienceLevel: 'new',
  majorStatus: 'new',
  status: 'new',
  sourceId: '',
  url: '',
}
const mailbox = { id: 'm', email: 'a@b.cn', host: 'smtp.b.cn', port: 465 }
const draft = {
  id: 'd',
  profileId: 1,
  status: 'new',
  revision: 1,
  recipients: '',
  subject: '',
  body: '',
  createdAt: at,
}
const thread = { id: 1, content: '', status: 'new', messages: [odd], unread: false, createdAt: at }
const position = { id: 1, title: '工程师', companyName: '云杉', subStatus: 'new', source: 'new' }
const event = {
  id: 1,
  positionId: 1,
  kind: 'new',
  title: '面试',
  startsAt: at,
  durationMinutes: 30,
  createdAt: at,
  updatedAt: at,
}
const entry = {
  id: 1,
  positionId: 1,
  kind: 'new',
  title: '',
  occurredAt: at,
  createdAt: at,
  source: 'new',
  companyName: '',
  positionTitle: '',
}
const preparation = {
  eventId: 1,
  positionId: 1,
  eventTitle: '',
  startsAt: at,
  companyName: '',
  positionTitle: '',
  version: 0,
  preparation: { companyNotes: '', roleNotes: '' },
}
const report = { reportId: 'r', uid: 7, processingStage: 'new' }
const facets = { city: [odd, { value: 'a', label: 'a' }] }
const replayed = { cursor: 0, nextCursor: 0, total: 0, status: 'new' }
const video = { id: uuid, status: 'queued', progress: 0, chunks: 0 }
const review = {}
const challenge = { id: secret, pollSecret: secret, qrUrl: 'https://a.cn/q', expiresAt: at }
const onboarding = { enabled: true }
const jobs = { items: [odd, job], total: 2 }
const companies = { items: [odd], total: 1 }

/** By table and name. A call that is not here answers null: nobody reads more. */
const loosest: Record<string, unknown> = {
  'choiceCalls.landing': { variant: 'new', ruleId: 0, armId: '' },
  'choiceCalls.experiments': { experiments: { a: odd }, generatedAt: at, more: 1 },
  'choiceCalls.hotLinks': {},
  'browserRegionCalls.list': {},
  'emailApplicationCalls.mailboxes': [odd, mailbox],
  'emailApplicationCalls.selectMailbox': mailbox,
  'emailApplicationCalls.bind': mailbox,
  'emailApplicationCalls.list': [odd, draft],
  'emailApplicationCalls.get': draft,
  'emailApplicationCalls.generate': draft,
  'emailApplicationCalls.preview': draft,
  'emailApplicationCalls.send': draft,
  'feedbackCalls.submit': { id: 1 },
  'feedbackCalls.list': { items: [odd, thread] },
  'feedbackCalls.reply': thread,
  'jobCalls.search': jobs,
  'jobCalls.searchAsGuest': jobs,
  'jobCalls.read': { ...job, description: '', rawFields: {} },
  'jobCalls.readAsGuest': { ...job, description: '', rawFields: {} },
  'jobCalls.companies': companies,
  'jobCalls.companiesAsGuest': companies,
  'jobCalls.facets': facets,
  'jobCalls.facetsAsGuest': facets,
  'jobCalls.recommend': { runId: '', items: [], status: 'ready' },
  'jobCalls.explainFit': { items: [odd] },
  'linkRouteCalls.resolve': {},
  'loginCalls.signIn': { token: 't', isNewUser: false },
  'noticeCalls.unread': {},
  'onboardingCalls.state': onboarding,
  'onboardingCalls.act': onboarding,
  'onboardingCalls.createProfile': onboarding,
  'positionCalls.list': [odd, position],
  'positionCalls.track': position,
  'positionCalls.edit': position,
  'positionCalls.move': position,
  'positionEventCalls.list': [odd, event],
  'positionEventCalls.add': event,
  'positionEventCalls.edit': event,
  'positionEventCalls.complete': event,
  'positionTimelineCalls.list': { items: [odd, entry] },
  'positionTimelineCalls.addNote': entry,
  'preparationCalls.read': preparation,
  'preparationCalls.save': preparation,
  'profileCalls.list': [odd, profile],
  'profileCalls.create': profile,
  'profilePreferenceCalls.save': {},
  'questionCalls.search': {},
  'reportCalls.list': { items: [odd, report] },
  'reportCalls.create': report,
  'reportCalls.read': report,
  'reportCalls.readShared': report,
  'reportCalls.progress': { reportId: 'r', status: 'PROCESSING', stage: 'new' },
  'reportCalls.share': { reportId: 'r', publicUrl: '', shareExpiresAt: at },
  'resumeDraftCalls.draft': {},
  'taskBrowserCalls.offerStream': {},
  'taskCalls.list': { items: [odd, task], total: 2, page: 1, pageSize: 20, totalPages: 1 },
  'taskCalls.create': task,
  'taskCalls.createBatch': { tasks: [task] },
  'taskCalls.read': task,
  'taskCalls.messages': [{ ...message, content: odd }, message],
  'taskCalls.closeCheck': { checkFirst: true, purpose: 'new' },
  'taskConversationCalls.say': message,
  'taskConversationCalls.answerQuestion': { accepted: true, continued: false },
  'taskReplayCalls.read': { taskId: uuid },
  'taskReplayCalls.events': replayed,
  'taskReviewCalls.read': review,
  'taskReviewCalls.createLink': { url: 'https://a.cn', expiresAt: at, passwordProtected: false },
  'taskShareCalls.unlock': { accessToken: 't', passwordRequired: false },
  'taskShareCalls.read': { task: { status: 'new' }, review, accessToken: 't' },
  'taskShareCalls.draft': review,
  'taskShareCalls.upload': { assetId: uuid, name: 'a.pdf' },
  'taskShareCalls.replay': replayed,
  'taskShareCalls.orderVideo': video,
  'taskShareCalls.videoState': video,
  'telemetryCalls.track': { id: 1 },
  'uploadCalls.upload': {
    id: 1,
    url: 'https://a.cn/f',
    path: 'f',
    name: 'f.pdf',
    type: 'resume',
    structuredInfo: { basic_info: { email: '' } },
  },
  'userCalls.info': { user: { uid: 7, email: '', settings: { onboarding: odd }, profiles: [odd] } },
  'userCalls.rename': { nickName: '周宁' },
  'userCalls.invite': { inviteCode: 'A', inviteUrl: 'https://a.cn/i/a', invitedCount: 0 },
  'wechatBindingCalls.state': { bound: false, subscribed: false, notifications: false },
  'wechatBindingCalls.openQr': challenge,
  'wechatBindingCalls.qrStatus': { status: 'SCANNED' },
  'wechatBindingCalls.notifications': { available: true, kinds: null },
  'wechatBindingCalls.link': { url: 'https://a.cn' },
  'wechatLoginCalls.config': { enabled: true, simulation: false, appId: '', webOrigin: '' },
  'wechatLoginCalls.open': challenge,
  'wechatLoginCalls.status': { status: 'WAITING' },
  'wechatLoginCalls.consume': { requiresPhone: false, token: 't' },
  'wechatLoginCalls.identify': { proof: 'p', bound: false },
  'wechatLoginCalls.startWebLogin': { ...challenge, authorizationUrl: 'https://a.cn' },
  'wechatLoginCalls.finishWebLogin': { requiresPhone: true, proof: 'p' },
}

const calls = Object.entries(tables)
  .flatMap(([table, named]) =>
    Object.entries<Call>(named).map(([name, call]) => [`${table}.${name}`, call] as const),
  )
  .filter(([, { bytes }]) => !bytes)

const recordsOf = (answer: unknown): unknown[] =>
  Array.isArray(answer) ? answer : ((answer as { items?: unknown[] } | null)?.items ?? [])
const isOdd = (record: unknown) =>
  record === odd || (record as { content?: unknown }).content === odd

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue())

it.each(calls)('reads the loosest answer of %s', async (name, call) => {
  const answer = loosest[name] ?? null
  fakeNetwork(() => Response.json({ code: 200, result: answer }))
  const { method, path: url, result, exact } = call
  const read = (await send({ method, url, result, exact })) as { result: unknown }
  // Beside an odd record the others stay.
  const readable = recordsOf(answer).filter((record) => !isOdd(record))
  expect(recordsOf(read.result)).toHaveLength(readable.length)
})
