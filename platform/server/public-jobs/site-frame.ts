import { html } from 'hono/html'

export const siteTitle = '岚舟求职'

/** Who publishes the site, and where. */
export interface PublicSite {
  /** Empty: nowhere yet, and search engines are kept out. */
  origin: string
  operator: string
  recordNumber: string
}

type Links = readonly (readonly [href: string, label: string])[]

const tools: Links = [
  ['/job-match', '岗位匹配'],
  ['/resume-builder', '在线简历制作'],
  ['/auto-apply', '网申自动填写'],
  ['/application-tracker', '求职进度管理'],
  ['/interview-prep', '面试准备'],
]
const sections: Links = [
  ['/jobs', '找岗位'],
  ['/guides', '求职指南'],
  ['/about', '关于岚舟'],
]
const foot: [title: string, links: Links][] = [
  [
    '找岗位',
    [
      ['/jobs', '全部官网岗位'],
      ['/jobs/campus', '校招岗位'],
      ['/jobs/intern', '实习岗位'],
      ['/qiuzhao/2027', '2027届秋招汇总'],
      ['/weekly', '求职周报'],
    ],
  ],
  ['求职工具', tools],
  [
    '求职指南',
    [
      ['/guides', '全部文章与清单'],
      ['/guides/resume-preparation', '校招简历准备完整流程'],
      ['/guides/application-process', '网申准备与结果核对完整流程'],
      ['/guides/interview-preparation', '应届生面试准备完整流程'],
    ],
  ],
  [
    '关于岚舟',
    [
      ['/about', '公司简介与使用范围'],
      ['/legal/privacy.html', '隐私政策'],
      ['/legal/terms.html', '服务条款'],
    ],
  ],
]

const listed = (links: Links) => links.map(([href, label]) => html`<a href="${href}">${label}</a>`)

export const siteHead = html`<header class="bar">
  <div class="inner">
    <a class="home" href="/"
      ><img src="/images/logo/logo.svg" alt="" width="28" height="28" />${siteTitle}</a
    >
    <nav class="wide" aria-label="主导航">
      <details>
        <summary>求职工具 ▾</summary>
        <div class="menu">${listed(tools)}</div>
      </details>
      ${listed(sections)}
    </nav>
    <a class="enter" href="/dashboard/home">进入工作台</a>
    <nav class="narrow" aria-label="移动端导航">
      <details>
        <summary aria-label="菜单">☰</summary>
        <div class="menu">${listed([...sections, ...tools])}</div>
      </details>
    </nav>
  </div>
</header>`

export const siteFoot = ({ operator, recordNumber }: PublicSite) =>
  html`<footer>
    <div class="inner">
      ${foot.map(
        ([title, links]) =>
          html`<nav aria-label="${title}">
            <h2>${title}</h2>
            ${listed(links)}
          </nav>`,
      )}
    </div>
    <p class="inner">
      ${operator} ${recordNumber && html`<a href="https://beian.miit.gov.cn/">${recordNumber}</a>`}
    </p>
  </footer>`
