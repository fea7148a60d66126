import { defineConfig } from '@playwright/test'
import { DRAWN_WITHIN, needlessFeatures } from '@/platform/chromium/needless-features'

/** The last list counts, so this one holds what Playwright's own needs as well. */
const WITHOUT = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'MediaRouter',
  'OptimizationHints',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  ...needlessFeatures(true),
]

/** The first two are Playwright's own. */
const WITH = [
  'CDPScreenshotNewSurface',
  'SkipListAccountsWithoutGaiaCookies',
  'NetworkServiceInProcess2',
]

export default defineConfig({
  testDir: '.',
  outputDir: '../test-results/journeys',
  workers: 5,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // Real browsers on a busy machine: what passes only the second time is reported as flaky.
  retries: 1,
  // Only what hangs takes this long: on a busy machine a browser or an agent may start for half a minute.
  timeout: 240_000,
  expect: { timeout: 90_000 },
  use: {
    browserName: 'chromium',
    launchOptions: {
      executablePath: process.env.JOURNEY_BROWSER ?? process.env.CHROMIUM ?? '/usr/bin/chromium',
      // Where no graphics card draws, imitating one takes a fifth of all processor time.
      args: [
        '--disable-gpu',
        DRAWN_WITHIN,
        `--enable-features=${WITH.join()}`,
        `--disable-features=${WITHOUT.join()}`,
      ],
    },
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    viewport: { width: 1440, height: 900 },
    // Nobody watches: what moves is drawn sixty times a second, a sixth of all processor time.
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
    // Recording each journey takes processor time; one that fails runs once more anyway.
    trace: 'on-first-retry',
  },
})
