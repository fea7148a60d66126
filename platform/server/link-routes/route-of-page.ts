import type { Announcement } from '@/platform/server/announcements/announcement'
import type { LinkRoute } from '@/web/model/link-route'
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
const ENTRY =
  /网申|网上(申请|报名)|在线(申请|投递|报名)|(立即|马上|点击|我要)(申请|投递|报名|应聘)|申请(这个|该|此)?(职位|岗位)|投递(简历|职位)|(报名|申请|投递)(入口|系统|链接)|^apply\b/i
const WRITTEN_ENTRY = /(?:网申|报名|投递|申请)[^\n]{0,24}?(https?:\/\/[\w./?=&%#~:-]+)/
const MOST_ENTRIES = 3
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
  const entries = links.filter((link) => ENTRY.test(link.text) && link.url !== url)
  const places = [...new Set(entries.map((entry) => entry.url))]
  if (places.length > MOST_ENTRIES) {
    return failed('这是岗位列表，请打开想投递的岗位，再粘贴它的链接')
  }
  const [entry = WRITTEN_ENTRY.exec(text)?.[1]] = places
  // The opening itself tells the agent more than the form behind it.
  if (entry) return web(hostOf(entry) === hostOf(url) ? url : entry)
  if (emails.length > 0) return { method: 'email', applyUrl: null, reason: '' }
  if (buttons.some((caption) => ENTRY.test(caption))) return web(url)
  if (text.length < SHORT_PAGE && LOGIN.test(text)) return web(url)
  return failed('页面里没有找到网申入口或投递邮箱')
}

const RECRUITING =
  /(20\d\d|\d\d)?\s*届?\s*(校园|社会|人才|实习生?)?(招聘|招募)(官网|网站|平台|系统|门户|中心)?$|careers?$|jobs?$/i
const TITLE_PARTS = /\s*[-|_–—·｜]\s*/
const GENERIC =
  /^(首页|登录|注册|招聘|(校园|社会)招聘|职位(详情|列表)?|岗位(详情|列表)?|申请(表|成功)?|加入我们)$/

/** 校招职位 7 - 示例企业校园招聘 */
function namesInTitle({ title, headings }: OpenedPage): { employer: string; job: string } {
  const parts = title.split(TITLE_PARTS).filter(Boolean)
  const last = parts.length > 1 ? parts.at(-1)! : ''
  const [first = ''] = parts
  const job = [headings[0] ?? '', parts.length > 1 ? first : ''].find(
    (text) => text !== '' && text.length <= 40 && !GENERIC.test(text),
  )
  const employer = last.replace(RECRUITING, '').trim()
  return { employer: GENERIC.test(last) ? '' : employer, job: job ?? '' }
}

/** Whose opening it is, and which one; empty where the page does not say it. */
export function namesOn(page: OpenedPage): { employer: string; job: string } {
  const inTitle = namesInTitle(isLogin(page) ? { ...page, headings: [] } : page)
  return {
    employer: page.posting.employer || inTitle.employer,
    job: page.posting.job || inTitle.job.replace(/^(申请|投递|应聘)\s*(?=\S{2})/, ''),
  }
}

export function routeOfPage(page: OpenedPage, announcement: Announcement): FoundRoute {
  const way = wayOf(page, announcement)
  const isNotice = way.method === 'email' || (announcement.jobTitles.length > 0 && !isLogin(page))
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
