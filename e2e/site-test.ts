import { startProduct, test as base } from './product'
import { startRecruitingSite } from './recruiting-site/site.mjs'

type Site = Awaited<ReturnType<typeof startRecruitingSite>>

/** Gives each journey a recruiting site of its own, and a product whose sample jobs lead there. */
export const test = base.extend<{ site: Site }>({
  site: async ({}, use) => {
    const site = await startRecruitingSite()
    await use(site)
    site.stop()
  },
  product: async ({ site }, use) => {
    const product = await startProduct({ LANZHOU_RECRUITING_SITE: site.address })
    await use(product)
    await product.stop()
  },
})
