import { AxeBuilder } from '@axe-core/playwright'
import { expect, lookingTest as test, signIn } from './product'

/** Grows with the pages: what a tool can see of contrast, names and order. */
const openToGuests = [
  '/auth',
  '/',
  '/about',
  '/job-match',
  '/guides',
  '/guides/resume-preparation',
  '/jobs',
]
for (const path of [
  ...openToGuests,
  '/dashboard/home',
  '/dashboard/jobs',
  '/dashboard/status',
  '/dashboard/profile',
  '/dashboard/profile/resumes',
  '/dashboard/profile/attachments',
  '/dashboard/settings',
  '/dashboard/wechat-apply?url=https://campus.example/job',
  '/dashboard/mianjing/reports',
  '/dashboard/mianjing/reports/5a3f0c1e-7b2d-4e61-9c48-000000000003',
]) {
  test(`${path} has no serious barrier`, async ({ page }) => {
    if (!openToGuests.includes(path)) await signIn(page)
    for (const width of [1440, 390]) {
      await page.setViewportSize({ width, height: 844 })
      await page.goto(path)
      await page.getByRole('heading', { level: 1 }).waitFor({ state: 'attached' })
      // Otherwise each look opens a page of its own.
      const looker = new AxeBuilder({ page })
        .setLegacyMode()
        .options({ resultTypes: ['violations'] })
      const { violations } = await looker.analyze()
      const serious = violations.filter(
        ({ impact }) => impact === 'serious' || impact === 'critical',
      )
      const barriers = serious.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])
      expect.soft(barriers, `${width} px`).toEqual([])
    }
  })
}
