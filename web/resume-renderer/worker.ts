import { loadIconSet } from './drawing/icons'
import { loadResumeFonts } from './fonts/load'
import { commonCut, LOCAL_FONTS_PATH, localFontName } from './fonts/local-fonts'
import { startLayoutEngine } from './layout/engine'
import type { RenderRequest, WorkerStart } from './messages'
import { createRequestQueue } from './requests'

const receive = createRequestQueue((reply, transfer) => {
  self.postMessage(reply, { transfer })
})

const engine = new Promise<WebAssembly.Module | undefined>((resolve) => {
  self.addEventListener('message', ({ data }: MessageEvent<WorkerStart | RenderRequest>) => {
    if ('engine' in data) resolve(data.engine)
    else receive(data)
  })
})

/** What most résumés are printed with is on its way before the first one comes. */
const usualFonts = ['400', '700'].map((weight) => ({
  family: 'Noto Sans SC',
  weight: Number(weight),
  italic: false,
  src: commonCut(`${LOCAL_FONTS_PATH}${localFontName('Noto Sans SC', weight)}`),
}))
void Promise.allSettled([startLayoutEngine(engine), loadIconSet(), loadResumeFonts(usualFonts)])
