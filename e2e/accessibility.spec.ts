import { AxeBuilder } from '@axe-core/playwright'
import { expect, signIn, test } from './product'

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
  for (const width of [1440, 390]) {
    test(`${path} has no serious barrier at ${width} px`, async ({ page }) => {
      await page.setViewportSize({ width, height: 844 })
      if (!openToGuests.includes(path)) await signIn(page)
      await page.goto(path)
      await page.getByRole('heading', { level: 1 }).waitFor({ state: 'attached' })
      const { violations } = await new AxeBuilder({ page }).analyze()
      const serious = violations.filter(
        ({ impact }) => impact === 'serious' || impact === 'critical',
      )
      expect(serious.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])).toEqual([])
    })
  }
}
