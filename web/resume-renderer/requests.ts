import type { RenderReply, RenderRequest } from './messages'
import { renderResumePdf } from './render-resume'

type Reply = (reply: RenderReply, transfer: Transferable[]) => void

/** Answers requests one after another, each with one reply, whatever becomes of it. */
export function createRequestQueue(reply: Reply) {
  let last = Promise.resolve()
  return (request: RenderRequest) => {
    last = last.then(() => handleRenderRequest(request, reply))
  }
}

async function handleRenderRequest({ id, json }: RenderRequest, reply: Reply) {
  const start = performance.now()
  try {
    const { pdf, pageMap, leftOut, metrics } = await renderResumePdf({ data: JSON.parse(json) })
    const buffer = wholeBuffer(pdf)
    const workerMs = performance.now() - start
    reply({ id, buffer, pageMap, leftOut, metrics: { ...metrics, workerMs } }, [buffer])
  } catch (error) {
    reply({ id, error: error instanceof Error ? error.message : 'PDF 排版失败' }, [])
  }
}

function wholeBuffer(bytes: Uint8Array): ArrayBuffer {
  const { buffer, byteLength } = bytes
  return buffer instanceof ArrayBuffer && buffer.byteLength === byteLength
    ? buffer
    : new Uint8Array(bytes).buffer
}
