import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { siteLoginCalls } from '@/web/model/calls/site-logins'
import { createSiteLogins } from './site-logins'

const CHANGED = '这个网站的登录刚刚更新过'

export const siteLoginRoutes = resource(siteLoginCalls, ({ store }) => {
  const logins = createSiteLogins(store)
  return {
    status: ({ uid, body: { origin } }) => logins.status(uid, origin),
    read({ uid, body: { origin, revision } }) {
      if (logins.status(uid, origin).revision !== revision) throw new Refusal(409, CHANGED)
      const snapshot = logins.read(uid, origin)
      if (!snapshot) throw new Refusal(404, '没有保存这个网站的登录')
      return { snapshot }
    },
    save({ uid, body: { origin, revision: known, snapshot } }) {
      const revision = logins.save(uid, origin, known, snapshot)
      if (revision === null) throw new Refusal(409, CHANGED)
      return { revision }
    },
  }
})
