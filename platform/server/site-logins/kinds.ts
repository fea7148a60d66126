import { z } from 'zod'
import { kind } from '@/platform/server/store/records'

/** An account's login to one site. */
const SiteLogin = z.object({
  /** The account and the site's origin. */
  id: z.string(),
  origin: z.string(),
  revision: z.number(),
  cookieCount: z.number(),
  storageCount: z.number(),
  /** A `LoginSnapshot`: whoever has one is logged in there. */
  sealed: z.string(),
})

export const siteLoginKinds = { siteLogins: kind(SiteLogin, '没有保存这个网站的登录') }
