/** Files that pages offer: what their sites say of them, and the question to the user. */
export default function offerFiles({ ask, settle, frames, isUnseen }) {
  /** A page that has just been opened for a file is seen in a moment. */
  const SEEN_WITHIN_MS = 1000
  /** The user is asked right after an answer has come. */
  const MOST = 50
  const offered = new Map()

  /** The browser itself asks for a file by its address alone. */
  function readNames(frame) {
    const answers = frame.request.createWebRequestInterceptor({
      urlPatterns: ['*://*/*'],
      resourceTypes: ['main-frame', 'sub-frame'],
      includeHeaders: 'all',
    })
    answers.addEventListener('headersreceived', ({ request: { url }, response: { headers } }) => {
      const disposition = headers.get('content-disposition') ?? ''
      const size = Number(headers.get('content-length'))
      offered.delete(url)
      offered.set(url, { url, disposition, size })
      if (offered.size > MOST) offered.delete(offered.keys().next().value)
    })
  }

  const offerOf = (url) => offered.get(url) ?? { url, disposition: '', size: 0 }

  /** Over that page alone, and only where its user sees it. */
  async function askOver(id, question) {
    const frame = frames.get(id)
    for (let waited = 0; isUnseen(id) && waited < SEEN_WITHIN_MS; waited += 100) {
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
    if (!frame || isUnseen(id)) return { isUnseen: true }
    const leave = ({ isTopLevel = true }) => isTopLevel && settle(question.id)
    frame.addEventListener('exit', leave)
    frame.addEventListener('loadcommit', leave)
    const answer = await ask(question, frame)
    frame.removeEventListener('exit', leave)
    frame.removeEventListener('loadcommit', leave)
    return answer
  }

  return { readNames, offerOf, askOver }
}
