import type { LocationQueryRaw, RouteLocation, RouteMeta, RouteRecordRaw } from 'vue-router'
import { homePageTitle, type PublicRoute, publicRoutes } from '@/web/core/site/public-routes'
import { type Section, SECTIONS, type WorkbenchSection } from '@/web/model/client/sections'
import type { PageName, Pages } from './pages'

declare module 'vue-router' {
  interface RouteMeta {
    title?: string
    /** The title stands alone, without the site's name. */
    fullTitle?: boolean
    /** Holds for every child route too. */
    requiresAuth?: boolean
  }
}

type Page = [path: string, name: string, page: PageName, title?: string]
type Redirect = [
  path: string,
  to: (from: RouteLocation) => { path: string; query?: LocationQueryRaw },
]

function section(key: WorkbenchSection, name: string, page: PageName): Page {
  const { route, title } = SECTIONS[key]
  return [route, name, page, title]
}

const site: (Page | Redirect)[] = [
  ['/wechat/group-claim', 'group-claim', 'groupClaim', '领取群福利'],
  ['/wechat/bind-phone', 'wechat-bind-phone', 'wechatPhoneBinding', '绑定手机号'],
  ['/wechat/entry', 'wechat-entry', 'wechatEntry', '岚舟求职'],
  ['/wechat/confirm', 'wechat-confirm', 'wechatConfirm', '确认微信登录'],
  ['/desktop-chat', 'desktop-chat', 'desktopChat', '求职助手'],
  ['/desktop-demo', 'desktop-demo', 'desktopDemo', '填写流程演示'],
  ['/auth', 'auth', 'login'],
  ['/mianjing/share/:reportId', 'mianjing-report-public-detail', 'interviewReport', '分享报告'],
  ['/404', 'not-found', 'notFound', '404'],
  ['/:pathMatch(.*)*', () => ({ path: '/404' })],
]

const dashboard: (Page | Redirect)[] = [
  ['/dashboard/wechat-apply', 'wechat-apply', 'forwardedJob', '确认岗位投递'],
  ['/onboarding', 'onboarding', 'onboarding', '新手引导'],
  [
    '/dashboard/coach',
    ({ query }) => ({ path: '/dashboard/jobs', query: { ...query, assistant: '1' } }),
  ],
  ['/dashboard/home', 'home', 'home', '主页'],
  section('profiles', 'profile', 'profileCentre'),
  ['/dashboard/profile/resumes', 'profile-resumes', 'resumes', '我的简历'],
  ['/dashboard/profile/attachments', 'profile-attachments', 'attachments', '我的附件'],
  ['/dashboard/materials', () => ({ path: '/dashboard/profile' })],
  section('jobs', 'jobs', 'jobHall'),
  ['/dashboard/apply-job/:jobId', 'apply-job', 'jobEntry', '启动岗位投递'],
  section('applications', 'apply', 'taskList'),
  section('progress', 'job-status', 'progress'),
  ['/dashboard/apply/email', ({ query }) => emailApplication(query)],
  ['/dashboard/apply/:id', 'apply-detail', 'taskDetail', '网申详情'],
  section('reports', 'mianjing-reports', 'interviewReports'),
  [
    '/dashboard/mianjing/reports/:reportId',
    'mianjing-report-detail',
    'interviewReport',
    '报告详情',
  ],
  ['/dashboard/mianjing/questions', () => ({ path: '/dashboard/mianjing/reports' })],
  section('settings', 'settings', 'accountSettings'),
  ['/dashboard/demo', 'demo', 'sandboxDemo', '沙盒演示'],
]

/** E-mail applications moved into the job hall; old links carry the job or the draft. */
function emailApplication({ jobId, draft }: LocationQueryRaw) {
  const query = {
    ...(typeof jobId === 'string' && { emailJob: jobId }),
    ...(typeof draft === 'string' && { emailDraft: draft }),
  }
  return Object.keys(query).length > 0
    ? { path: '/dashboard/jobs', query }
    : { path: '/dashboard/apply', query: { type: 'email' } }
}

function publicPageName({ path, kind }: PublicRoute): PageName {
  if (path === '/guides') return 'guideDirectory'
  if (path === '/about') return 'about'
  return kind === 'feature' ? 'featureLanding' : 'publicSection'
}

/** The desktop client opens the section that was open last, whether or not it has a page yet. */
function missingSections(routes: RouteRecordRaw[]): RouteRecordRaw[] {
  return Object.values(SECTIONS)
    .flatMap(({ route, pages = {} }: Section) => [route ?? [], Object.values(pages)].flat())
    .filter((path) => !routes.some((known) => known.path === path))
    .map((path) => ({ path, redirect: '/dashboard/home' }))
}

/** The whole table, in its documented order, as far as its pages exist. */
export function buildRoutes(pages: Pages): RouteRecordRaw[] {
  const page = (path: string, name: string, key: PageName, meta: RouteMeta): RouteRecordRaw[] => {
    const component = pages[key]
    return component ? [{ path, name, component, meta }] : []
  }
  const rows = (table: (Page | Redirect)[]) =>
    table.flatMap((row): RouteRecordRaw[] =>
      row.length === 2
        ? [{ path: row[0], redirect: row[1] }]
        : page(row[0], row[1], row[2], row[3] ? { title: row[3] } : {}),
    )

  const workbench = rows(dashboard)
  return [
    // Without a public home page the workbench is the way in.
    ...(pages.landing
      ? page('/', 'landing', 'landing', { title: homePageTitle, fullTitle: true })
      : [{ path: '/', redirect: '/dashboard' }]),
    ...page('/i/:code', 'invite-entry', 'login', { title: '好友邀请 · 登录 / 注册' }),
    ...page('/apply-share/:token', 'apply-share', 'sharedReview', {
      title: '网申资料核对',
      fullTitle: true,
    }),
    ...publicRoutes.flatMap((entry) =>
      page(
        entry.path,
        `public-${entry.path.slice(1).replaceAll('/', '-')}`,
        publicPageName(entry),
        { title: entry.title, fullTitle: true },
      ),
    ),
    ...page('/partner', 'partner-stats', 'partnerStats', { title: '合作伙伴推广数据' }),
    {
      path: '/dashboard',
      name: 'dashboard',
      redirect: '/dashboard/home',
      component: pages.dashboardFrame,
      meta: { requiresAuth: true },
      children: [...workbench, ...missingSections(workbench)],
    },
    ...rows(site),
  ]
}
