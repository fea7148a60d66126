import type { RenderRequest } from './messages'
import { createRequestQueue } from './requests'

const receive = createRequestQueue((reply, transfer) => {
  self.postMessage(reply, { transfer })
})

self.addEventListener('message', ({ data }: MessageEvent<RenderRequest>) => {
  receive(data)
})
