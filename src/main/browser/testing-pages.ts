import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AppWindow, Shell, View } from '@/platform/shell'

export interface RealPages {
  shell: Shell
  window: AppWindow
  base: string
  /** Method and path of what pages asked for since the last look, icons aside. */
  takeRequests: () => string[]
  /** Opens a page with this content in a view of its own. */
  show: (body: string) => Promise<View>
  end: () => Promise<void>
}

interface RunningShell extends Shell {
  begin(): Promise<unknown>
  end(): Promise<unknown>
}
interface ShellOptions {
  name: string
  version: string
  packaged: boolean
  resourcesDir: string
  headless: boolean
  onFailure: (error: unknown) => void
}

/** The real window system, headless, with a site that serves whatever a test shows. */
export async function openRealPages(
  ShellOfTest: new (options: ShellOptions) => RunningShell,
): Promise<RealPages> {
  const dataDir = mkdtempSync(join(tmpdir(), 'real-pages-'))
  const pages: string[] = []
  let requests: string[] = []
  const site = createServer(({ method, url = '' }, response) => {
    if (url !== '/favicon.ico') requests.push(`${method} ${url}`)
    response.setHeader('content-type', 'text/html; charset=utf-8')
    const body = pages[Number(url.slice(1))] ?? 'elsewhere'
    response.end(`<!doctype html><title>${url}</title><meta charset="utf-8">${body}`)
  })
  await new Promise<void>((resolve) => void site.listen(0, '127.0.0.1', resolve))
  const base = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`

  const shell = new ShellOfTest({
    name: 'test',
    version: '0',
    packaged: false,
    resourcesDir: dataDir,
    headless: true,
    onFailure: (error) => console.error(error),
  })
  shell.app.setBrowserDataDir(dataDir)
  await shell.begin()
  const window = shell.createWindow({ title: 'test', width: 1000, height: 700 })

  const pagesOfTest: RealPages = {
    shell,
    window,
    base,
    takeRequests() {
      const taken = requests
      requests = []
      return taken
    },
    async show(body) {
      pages.push(body)
      const view = shell.createView({ partition: 'site' })
      view.bounds = { x: 0, y: 0, width: 800, height: 600 }
      window.addView(view)
      await view.page.load(`${base}${pages.length - 1}`)
      return view
    },
    async end() {
      await shell.end()
      site.close()
      // `rmSync` would not look for what the browser still writes.
      await rm(dataDir, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
    },
  }
  // The first page of a browser takes far longer than the others.
  const first = await pagesOfTest.show('')
  first.page.close()
  return pagesOfTest
}
