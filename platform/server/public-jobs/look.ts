import { html, raw } from 'hono/html'

const siteTitle = '岚舟求职'

export type Markup = ReturnType<typeof html>

const STYLE = `
:root { color-scheme: light; --ink: #1f2c33; --soft: #4d5b62; --faint: #66747a; --line: #dfe5e7; --accent: #0f6a70; --ground: #f4f7f8 }
* { box-sizing: border-box }
body { margin: 0; background: #fff; color: var(--ink); font: 14px/1.65 -apple-system, 'Segoe UI', 'PingFang SC', 'Microsoft YaHei', 'Noto Sans SC', 'Noto Sans CJK SC', sans-serif }
a { color: inherit; text-decoration: none } a:hover { color: var(--accent) }
header, main, footer { max-width: 76rem; margin: 0 auto; padding: 0 1rem }
header { display: flex; align-items: center; gap: 1.25rem; height: 4rem; flex-wrap: wrap }
header a:first-child { display: flex; gap: .6rem; align-items: center; font-weight: 600; margin-right: auto }
.bar { border-bottom: 1px solid var(--line); background: #fff }
h1 { font-size: clamp(1.6rem, 1.2rem + 2vw, 2.25rem); line-height: 1.3; margin: 2rem 0 .5rem }
h2 { font-size: 1.25rem; margin: 2.5rem 0 .75rem }
p, dd, dt { margin: 0 } .soft { color: var(--soft) } .faint { color: var(--faint); font-size: 12px }
nav.path { color: var(--faint); padding-top: 1.5rem } nav.path a:not(:last-child)::after { content: '/'; margin: 0 .5rem; color: var(--faint) }
.chips { display: flex; flex-wrap: wrap; gap: .5rem; margin: 1.25rem 0; padding: 0; list-style: none }
.chips a, .chips span { display: block; padding: .35rem .85rem; border: 1px solid var(--line); border-radius: 99px; color: var(--soft) }
.chips a[aria-current] { background: var(--accent); border-color: var(--accent); color: #fff }
.list { display: grid; gap: .75rem; padding: 0; margin: 1.25rem 0; list-style: none }
@media (min-width: 50rem) { .list { grid-template-columns: 1fr 1fr } }
.list > li { position: relative; border: 1px solid var(--line); border-radius: .75rem; padding: 1rem 1.125rem }
.list > li:hover { border-color: var(--accent) } .list h2 { margin: 0; font-size: 1rem } .list h2 a::after { content: ''; position: absolute; inset: 0 }
.pay { color: var(--accent); font-weight: 600 }
.button { display: inline-flex; align-items: center; min-height: 2.75rem; padding: 0 1.4rem; border: 1px solid var(--accent); border-radius: .5rem; background: var(--accent); color: #fff; font: inherit; font-weight: 600; cursor: pointer }
.button:hover { color: #fff; filter: brightness(.9) } .button.plain { background: #fff; color: var(--accent) }
.actions { display: flex; flex-wrap: wrap; gap: .75rem; margin: 1.5rem 0 }
.text { max-width: 48rem; white-space: pre-line; color: var(--soft); font-size: 1rem }
table { width: 100%; border-collapse: collapse } th, td { text-align: left; padding: .6rem .75rem; border-top: 1px solid var(--line) } .scroll { overflow-x: auto; margin-top: 1.5rem } td a { color: var(--accent) } td a:hover { text-decoration: underline }
footer { margin-top: 4rem; padding: 2rem 1rem; color: var(--faint); display: flex; flex-wrap: wrap; gap: 1.25rem }
dialog { width: min(34rem, 100vw); max-height: 100dvh; padding: 0; border: 0; border-radius: .9rem; box-shadow: 0 24px 56px #0004 } dialog::backdrop { background: #0f1d2466 }
dialog button { position: absolute; top: .5rem; right: .5rem; width: 2.75rem; height: 2.75rem; border: 0; border-radius: .5rem; background: none; color: var(--soft); font: 1.5rem/1 sans-serif; cursor: pointer } dialog button:hover { background: var(--line) }
dialog iframe { display: block; width: 100%; height: 600px; max-height: 92dvh; border: 0 }
dialog iframe:not(.ready) { visibility: hidden } dialog p { padding: 6rem 1.5rem; text-align: center; color: var(--soft) } dialog iframe ~ p { position: absolute; inset: 0 } dialog iframe.ready ~ p { display: none }
dialog button { z-index: 1 }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px }
`

export interface PublicPage {
  title: string
  description: string
  /** Earlier steps of the way to this page. */
  path?: { href: string; label: string }[]
  content: Markup
}

/** The frame of the public job pages: complete without scripts, in the site's colours. */
export const publicPage = ({ title, description, path = [], content }: PublicPage) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="robots" content="noindex, nofollow" />
        <meta name="description" content="${description}" />
        <title>${title} - ${siteTitle}</title>
        <link rel="icon" href="/images/logo/logo.svg" />
        <style>
          ${raw(STYLE)}
        </style>
      </head>
      <body>
        <div class="bar">
          <header>
            <a href="/"
              ><img src="/images/logo/logo.svg" alt="" width="28" height="28" />${siteTitle}</a
            >
            <a href="/jobs">找岗位</a>
            <a href="/guides">求职指南</a>
            <a href="/dashboard/home">进入工作台</a>
          </header>
        </div>
        <main>
          <nav class="path" aria-label="面包屑">
            <a href="/">首页</a
            >${path.map((step) => html`<a href="${step.href}">${step.label}</a>`)}
          </nav>
          <h1>${title}</h1>
          <p class="soft">${description}</p>
          ${content}
        </main>
        <footer>
          <a href="/jobs">全部官网岗位</a><a href="/jobs/campus">校招岗位</a>
          <a href="/jobs/intern">实习岗位</a><a href="/qiuzhao/2027">2027届秋招汇总</a>
          <a href="/weekly">求职周报</a><a href="/about">关于岚舟</a>
        </footer>
      </body>
    </html>`
