import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { callsOf, evaluate, pageCall, type Session } from '@/platform/chromium/protocol'
import type { TaskBrowsers } from '@/platform/server/task-browsers/task-browsers'
import { pixelFrameCandidates, visiblePixelFrames } from '@/web/model/browsers/pixel-overlays'
import type { PixelCapture, RecordedEvent } from '@/web/model/browsers/recording'
import {
  pageAddressAt,
  playableEvents,
  replayedPageRules,
} from '@/web/model/browsers/replay-actions'
import { planFilm } from './film-plan'
import openFilm from './in-page/film.js?in-page'

const SIZE = { width: 1280, height: 800 }
/** Never asked for: only pages with a safe address may encode videos. */
const STUDIO = 'https://studio.invalid/'

const filmCall = callsOf<ReturnType<typeof import('./in-page/film.js').default>>('film')

const { resolve } = createRequire(import.meta.url)
const fileOf = (name: string, file: string) =>
  readFileSync(join(dirname(resolve(name)), file), 'utf8')

function studioPage(): string {
  const style = fileOf('rrweb', 'style.min.css')
  return `<!doctype html><style>${style}
    body { margin: 0; overflow: hidden; background: #eef1f2 }
    #stage { position: absolute; transform-origin: top left }
    #layer { position: absolute; top: 0; left: 0; overflow: hidden }
    .replayer-mouse { transition: none }
    iframe { border: 0; background: #fff }
  </style><div id="stage"><div id="layer" style="z-index: 1"></div></div>`
}

async function enterStudio(page: Session): Promise<void> {
  const body = Buffer.from(studioPage()).toString('base64')
  const responseHeaders = [{ name: 'Content-Type', value: 'text/html; charset=utf-8' }]
  page.on('Fetch.requestPaused', ({ requestId }) => {
    page.tell('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body })
  })
  await page.send('Fetch.enable', { patterns: [{ urlPattern: `${STUDIO}*` }] })
  await page.send('Page.navigate', { url: STUDIO })
  await evaluate(page, fileOf('rrweb', 'rrweb.umd.min.cjs'), { returnByValue: false })
  await evaluate(page, fileOf('mediabunny', 'mediabunny.min.cjs'), { returnByValue: false })
}

interface Recorded {
  events: readonly RecordedEvent[]
  pixels: readonly PixelCapture[]
}

/** Films the replay of a recording; answers a WebM file. */
export function makeVideo(
  browsers: TaskBrowsers,
  { events, pixels }: Recorded,
  onProgress: (percent: number) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const played = playableEvents(events)
  const frames = planFilm(played, pixels)
  const start = played[0]?.timestamp ?? 0
  const candidates = pixelFrameCandidates(pixels, start)
  const pixelsAt = (at: number) =>
    visiblePixelFrames(candidates, at, pageAddressAt(played, start + at))

  return browsers.borrow(SIZE, async ({ front: { page } }) => {
    await enterStudio(page)
    await evaluate(
      page,
      `globalThis.film = ${pageCall(openFilm, played, { ...SIZE, insertStyleRules: replayedPageRules })}; 0`,
    )
    for (const [index, { at, from, lasts }] of frames.entries()) {
      await evaluate(page, filmCall('show', at, pixelsAt(at)))
      const { data } = await page.send('Page.captureScreenshot', { format: 'jpeg', quality: 85 })
      await evaluate(page, filmCall('add', data, from, lasts))
      onProgress(Math.floor((index / frames.length) * 100))
    }
    const video = (await evaluate(page, filmCall('finish'))) as string
    return new Uint8Array(Buffer.from(video, 'base64'))
  })
}
