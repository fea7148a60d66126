type Environment = Readonly<Record<string, unknown>>

const RECRUITING_DOMAINS = `mokahr.com zhiye.com hotjob.cn beisen.com zhaopin.com 51job.com liepin.com
  zhipin.com lagou.com nowcoder.com shixiseng.com yingjiesheng.com iguopin.com dajie.com wjx.cn
  jinshuju.net greenhouse.io lever.co myworkdayjobs.com smartrecruiters.com successfactors.com
  icims.com taleo.net linkedin.com ashbyhq.com jobs.feishu.cn`

function readSettings(env: Environment = {}) {
  const text = (key: string, fallback = '') => {
    const value = env[`VITE_${key}`]
    return typeof value === 'string' ? value.trim() : fallback
  }
  const origin = (key: string, fallback = '') => text(key, fallback).replace(/\/$/, '')

  const siteOrigin = origin('SITE_ORIGIN', 'https://lanzhou.example')
  const operator = text('SITE_OPERATOR_NAME', '示例运营公司')
  return {
    /** Canonical origin of the public site: links into it are compared with this one. */
    siteOrigin,
    /** The origin this copy is published at. Empty: not indexed, no outside analytics. */
    publicSiteOrigin: origin('PUBLIC_SITE_ORIGIN'),
    siteDomain: text('SITE_DOMAIN', siteOrigin.replace(/^https?:\/\//, '')),
    siteOperatorName: operator,
    siteDescription: text(
      'SITE_DESCRIPTION',
      `岚舟求职是由${operator}运营的 AI 网申助手，无需安装浏览器插件，帮助应届生和校招求职者查找官网校招与实习岗位、整理简历、填写网申并记录投递进度。`,
    ),
    /** Registration number of the site, and the public registry that lists it. */
    siteRecordNumber: text('SITE_RECORD_NUMBER'),
    siteRecordRegistryUrl: text('SITE_RECORD_REGISTRY_URL', 'https://beian.miit.gov.cn/'),
    /** Host of the workbench, as pictures of it name it. */
    workbenchHost: text('WORKBENCH_HOST', siteOrigin.replace(/^https?:\/\//, '')),
    /** Where the desktop client's installers are served; empty: they are not offered. */
    desktopDownloadOrigin: origin('DESKTOP_DOWNLOAD_ORIGIN'),
    productNameRomanised: text('PRODUCT_NAME_ROMANISED', 'Lanzhou'),
    /** The API's base for sockets; empty: the page's own, or what the desktop client names. */
    socketBase: origin('SOCKET_BASE'),
    /** Origin of the bucket that holds uploaded files. */
    bucketOrigin: origin('BUCKET_ORIGIN'),
    /** Ahrefs Web Analytics; empty: its script is left out. */
    analyticsSiteKey: text('ANALYTICS_SITE_KEY'),
    analyticsScriptUrl: text('ANALYTICS_SCRIPT_URL', 'https://analytics.ahrefs.com/analytics.js'),
    /** Baidu Tongji; empty: its script is left out. */
    baiduSiteId: text('BAIDU_SITE_ID'),
    /** One more AI assistant to recognise as a referrer: "id,alias,host". */
    extraAiAssistant: text('EXTRA_AI_ASSISTANT'),
    /** Host of WeChat's authorisation page. */
    wechatOrigin: origin('WECHAT_ORIGIN', 'https://open.weixin.qq.com'),
    /** Where a simulated WeChat runs; empty: on the page's own origin. */
    wechatSimulatorOrigin: origin('WECHAT_SIMULATOR_ORIGIN'),
    /** Where official accounts publish their articles. */
    articleHost: text('ARTICLE_HOST', 'mp.weixin.qq.com'),
    /** Recruiting systems, job boards and form services: a link into one is applied to right there. */
    recruitingDomains: text('RECRUITING_DOMAINS', RECRUITING_DOMAINS).split(/[\s,]+/),
    /**
     * Listings of one employer's own campus recruiting carry this host, this number as `ctmid`, and
     * this page as their source.
     */
    campusSourceHost: text('CAMPUS_SOURCE_HOST'),
    campusSourceNumber: text('CAMPUS_SOURCE_NUMBER'),
    campusSourcePage: text('CAMPUS_SOURCE_PAGE'),
    /** Host of 国聘, whose listings name places and employers in fields of their own. */
    stateJobsHost: text('STATE_JOBS_HOST'),
    /** A discussion of the forum that interview write-ups are collected from. */
    interviewForumPage: text('INTERVIEW_FORUM_PAGE', 'https://www.nowcoder.com/discuss/{id}'),
    /** How many people have had an interview report made, as the operator counts; empty: not told. */
    reportReaderCount: text('REPORT_READER_COUNT'),
    /** Where the player of recordings is served; empty: among the site's own files. */
    replayPlayerBase: origin('REPLAY_PLAYER_BASE'),
    /** Tells the builds apart in reports. */
    webVersion: text('WEB_VERSION'),
  }
}

export const baiduOrigin = 'https://hm.baidu.com'

export type Settings = ReturnType<typeof readSettings>

// The build reads this module too, to write the entry page; there `env` comes from its own set-up.
export const settings: Settings = readSettings(import.meta.env)
export { readSettings }

export const siteTitle = '岚舟求职'
export const siteLogoPath = '/images/logo/logo.svg'
