import { plainName, saysBeginning } from '@/platform/page-controls/button-words.js'
import type { Announcement } from '@/platform/server/announcements/announcement'
import { readByRules } from '@/platform/server/announcements/read-by-rules'
import type { LinkRoute } from '@/web/model/applications/link-route'
import { isJobName, type JobNames, namesInTitle } from '@/web/model/jobs/job-names'
import type { OpenedPage } from './opened-page'

export type FoundRoute = Omit<LinkRoute, 'url' | 'state' | 'taskId'>
type Way = Pick<FoundRoute, 'method' | 'applyUrl' | 'reason'>

/** What is known of a link before its page is read. */
export const unread: FoundRoute = {
  method: null,
  applyUrl: null,
  emails: [],
  emailSubject: '',
  title: '',
  employer: '',
  jobTitles: [],
  deadline: null,
  reason: '',
}

const DEAD =
  /(页面|网页|职位|岗位|内容)(不存在|已(失效|删除|下线|下架|关闭|过期))|找不到(这个|该)?(页面|网页|职位)|(停止|结束)招聘|404|not found/i
const SHORT_PAGE = 400
/** Fewer may be the search of any page. */
const FORM_FIELDS = 3
const LONGEST_ENTRY = 12
const isEntry = (caption: string) =>
  caption.length <= LONGEST_ENTRY && (caption.includes('网申') || saysBeginning(plainName(caption)))
const WRITTEN_ENTRY = /(?:网申|报名|投递|申请)[^\n]{0,24}?(https?:\/\/[\w./?=&%#~:-]+)/
const MOST_ENTRIES = 3
/** An opening tells what it wants, also where the way to apply can't be seen. */
const OPENING =
  /(岗位|工作|职位)(职责|描述|介绍|内容|要求)|(任职|应聘|报名|招聘|基本)(要求|资格|条件)/
const NOTHING_FOUND = '页面里没有找到网申入口或投递邮箱'
const LOGIN = /登录|登陆|扫码|log ?in|sign ?in/i

/** What stands there is about logging in, whichever opening lies behind it. */
const isLogin = ({ asksPassword, fields, buttons, text }: OpenedPage): boolean =>
  asksPassword ||
  (fields > 0 && fields < FORM_FIELDS && text.length < SHORT_PAGE && buttons.some(isLoginCaption))
const isLoginCaption = (caption: string) => LOGIN.test(caption)

const web = (applyUrl: string): Way => ({ method: 'web', applyUrl, reason: '' })
const failed = (reason: string): Way => ({ method: 'failed', applyUrl: null, reason })

function isDead({ status, title, text, fields }: OpenedPage): boolean {
  if (status >= 400 || (text.trim() === '' && fields === 0)) return true
  return DEAD.test(title) || (text.length < SHORT_PAGE && fields === 0 && DEAD.test(text))
}

const hostOf = (url: string) => (URL.canParse(url) ? new URL(url).host : '')

/** By which way a page is applied to, as a person would find who has opened it. */
function wayOf(page: OpenedPage, { emails }: Announcement): Way {
  const { url, text, buttons, links, asksPassword, fields } = page
  if (isDead(page)) return failed('这个网页已经打不开或停止招聘，请检查链接')
  if (asksPassword || fields >= FORM_FIELDS) return web(url)
  const entries = links.filter((link) => isEntry(link.text) && link.url !== url)
  const places = [...new Set(entries.map((entry) => entry.url))]
  if (places.length > MOST_ENTRIES) {
    return failed('这是岗位列表，请打开想投递的岗位，再粘贴它的链接')
  }
  const [entry = WRITTEN_ENTRY.exec(text)?.[1]] = places
  // The opening itself tells the agent more than the form behind it.
  if (entry) return web(hostOf(entry) === hostOf(url) ? url : entry)
  // An address beside the button is for questions.
  if (buttons.some(isEntry)) return web(url)
  if (emails.length > 0) return { method: 'email', applyUrl: null, reason: '' }
  if (text.length < SHORT_PAGE && LOGIN.test(text)) return web(url)
  return OPENING.test(text) ? web(url) : failed(NOTHING_FOUND)
}

/** Otherwise more of it may still come. */
export const isDecided = (page: OpenedPage): boolean =>
  wayOf(page, readByRules(`${page.title}\n${page.text}`)).reason !== NOTHING_FOUND

/** What a form's heading says before the name of the job. */
const APPLIED_FOR = /^(网上|在线)?(申请|投递|应聘|报名)\s*(职位|岗位)?\s*[:：|·•—–-]*\s*(?=\S{2})/

/** Whose opening it is, and which one; empty where the page does not say it. */
export function namesOn(page: OpenedPage): JobNames {
  const { posting, title, headings, largest } = page
  const { employer, job } = namesInTitle(title)
  const [first = '', ...others] = [headings[0] ?? '', ...largest].filter(
    // Any other page has headings of its own: 上传简历.
    (heading) => OPENING.test(page.text) || APPLIED_FOR.test(heading),
  )
  const seen = isLogin(page) ? [job] : [first, job, ...others]
  const found = seen
    .map((text) => text.replace(APPLIED_FOR, ''))
    // 职位描述 heads a part of it.
    .find((text) => isJobName(text, employer) && !OPENING.test(text))
  return { employer: posting.employer || employer, job: posting.job || (found ?? '') }
}

export function routeOfPage(page: OpenedPage, announcement: Announcement): FoundRoute {
  const way = wayOf(page, announcement)
  // Who is sent on has read a notice; any other page is about the one opening.
  const leadsOn = way.applyUrl !== null && hostOf(way.applyUrl) !== hostOf(page.url)
  const isNotice = way.method === 'email' || leadsOn
  const { employer, job } = namesOn(page)
  const { emails, emailSubject, deadline } = announcement
  return {
    ...way,
    emails,
    emailSubject,
    deadline,
    title: page.title || (page.headings[0] ?? ''),
    employer: (isNotice && announcement.employer) || employer || announcement.employer,
    jobTitles: isNotice ? announcement.jobTitles : [job].filter(Boolean),
  }
}
