import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'
import { readSettings } from '../web/core/settings.ts'

const FILE = 'legal/privacy.html'
const template = new URL(`../web/${FILE}`, import.meta.url)

/** Only the operator knows these: until they are told, the page says so. */
const unsaid = {
  contact: '在网站页脚点「联系我们」，添加微信客服。',
  storage: '保存在运营方的服务器上。运营方还没有在这里写明服务器所在地，可以联系它查询。',
  receivers:
    'AI 模型服务商（处理你的档案、对话和正在填写的网页，用来填写网申）；短信和微信服务（收到手机号或微信身份，用来登录和通知）。运营方还没有在这里列出它们的名称，可以联系它查询。',
}

const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

function fill(env: Readonly<Record<string, unknown>>): string {
  const said = (key: string, otherwise: string) => {
    const text = env[`VITE_${key}`]
    return (typeof text === 'string' && text.trim()) || otherwise
  }
  const facts: Readonly<Record<string, string>> = {
    operator: readSettings(env).siteOperatorName,
    contact: said('PRIVACY_CONTACT', unsaid.contact),
    storage: said('DATA_STORAGE', unsaid.storage),
    receivers: said('DATA_RECEIVERS', unsaid.receivers),
  }
  return readFileSync(template, 'utf8').replace(/\{\{(\w+)\}\}/g, (_, name: string) =>
    escaped(facts[name] ?? ''),
  )
}

/** The privacy policy, with what the site's settings say of its operator. */
export function privacyPage(): Plugin {
  let page = ''
  return {
    name: 'privacy-page',
    configResolved({ env }) {
      page = fill(env)
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${FILE}`, (_, response) => {
        response.setHeader('Content-Type', 'text/html; charset=utf-8').end(page)
      })
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: FILE, source: page })
    },
  }
}
