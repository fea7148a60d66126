import { TaskBrowser, type BrowserOptions } from './browser'
import { startChromium, type Chromium } from './chromium'

/** Opens browsers. The Chromium behind them starts with the first and ends with the last. */
export function createBrowserHost(
  program: string | undefined,
  launch = startChromium,
  argsOf: () => string[] = () => [],
) {
  let running: Promise<Chromium> | null = null
  /** Browsers that are open or on their way. */
  let count = 0

  function start(): Promise<Chromium> {
    const starting = launch(program ?? '', argsOf())
    const forget = () => {
      if (running === starting) running = null
    }
    starting.then(({ ended }) => ended.then(forget), forget)
    return starting
  }

  async function end(): Promise<void> {
    const ending = running
    running = null
    await ending?.then(
      (chromium) => chromium.end(),
      () => {},
    )
  }

  return {
    exists: Boolean(program),
    async open(options: BrowserOptions): Promise<TaskBrowser> {
      count += 1
      try {
        return await TaskBrowser.open(await (running ??= start()), options)
      } catch (error) {
        count -= 1
        throw error
      }
    },
    async close(browser: TaskBrowser): Promise<void> {
      await browser.close()
      count -= 1
      if (count === 0) await end()
    },
    /** Closes what is still open. */
    end,
  }
}

export type BrowserHost = ReturnType<typeof createBrowserHost>
