/** The web views of the window: each is a frame in the stage, with a storage partition of its own. */
export default function holdFrames(host) {
  const { tell, stage, frames } = host
  const places = new Map()
  const lifted = new Set()
  /** Windows that pages have opened and nobody shows yet. */
  const offers = new Map()
  let offered = 0

  function makeFrame(id, partition) {
    /** @type {any} */
    const frame = document.createElement('controlledframe')
    frame.partition = partition
    // Hidden until it is given a place.
    frame.style.zIndex = '-1'
    frame.tabIndex = -1
    frame.addEventListener('newwindow', (event) => {
      event.preventDefault()
      offers.set(++offered, event.window)
      tell('newWindow', { id, url: event.targetUrl, name: event.name, offer: offered })
    })
    frame.addEventListener('loadabort', ({ code, reason, url, isTopLevel }) => {
      tell('loadFailed', { id, code, reason, url, mainFrame: isTopLevel })
    })
    frame.addEventListener('permissionrequest', (event) => {
      event.preventDefault()
      const { request, permission } = event
      const decide = (isAllowed) => (isAllowed ? request.allow() : request.deny())
      const file = permission === 'download' && host.offerOf(request.url)
      tell('permission', {
        id,
        request: host.awaitAnswer(decide),
        permission,
        ...(file && { file }),
      })
    })
    frame.addEventListener('dialog', (event) => void host.showPageDialog(id, event))
    frame.addEventListener('loadcommit', ({ isTopLevel }) => {
      if (isTopLevel) frame.isSilenced = false
    })
    // Only windows that a page has opened, and those that show nothing but their first document.
    frame.addEventListener('close', () => tell('closed', { id }))
    frames.set(id, frame)
    return frame
  }

  async function addFrame({ id, partition, mark }) {
    const frame = makeFrame(id, partition)
    stage.append(frame)
    const settled = () =>
      new Promise((resolve) => frame.addEventListener('loadstop', resolve, { once: true }))
    frame.src = mark
    await settled()
    host.readNames(frame)
    // Sites need not know how their page is embedded. This loads the frame anew.
    frame.setClientHintsUABrandEnabled(false)
    await settled()
    host.keepKeyboardInSight()
  }

  /** The window is kept from its address until the frame is admitted. */
  function adoptWindow({ id, partition, offer }) {
    makeFrame(id, partition).offer = offer
  }

  function admitFrame(id) {
    const frame = frames.get(id)
    if (!offers.has(frame?.offer)) return
    offers.get(frame.offer).attach(frame)
    offers.delete(frame.offer)
    stage.append(frame)
    host.readNames(frame)
    host.keepKeyboardInSight()
  }

  function discardWindow(offer) {
    offers.get(offer)?.discard()
    offers.delete(offer)
  }

  function removeFrame(id) {
    const frame = frames.get(id)
    discardWindow(frame?.offer)
    frame?.question?.remove()
    frame?.remove()
    frames.delete(id)
    places.delete(id)
    lifted.delete(id)
    admitKeys()
  }

  /** For all frames of its partition. */
  const clearData = (id) =>
    frames.get(id).clearData(
      { since: 0 },
      {
        cookies: true,
        localStorage: true,
        indexedDB: true,
        fileSystems: true,
        webSQL: true,
        cache: true,
      },
    )

  /** Hidden views lie below the window's own page at full size: so they go on painting. */
  function arrange(changes) {
    for (const place of changes) {
      const { id, x, y, width, height, layer } = place
      const frame = frames.get(id)
      if (!frame) continue
      places.set(id, place)
      const style = {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
        zIndex: String(layer),
      }
      Object.assign(frame.style, style)
      if (frame.question) Object.assign(frame.question.style, style)
      showLift(id)
    }
    admitKeys()
  }

  /** Only pages that the user sees are reached with the Tab key, or keep the keyboard. */
  function admitKeys() {
    const shown = [...places.values()].filter(({ layer }) => layer >= 0)
    for (const place of places.values()) {
      const isCovered = shown.some((other) => other.layer > place.layer && covers(other, place))
      frames.get(place.id).tabIndex = place.layer < 0 || isCovered ? -1 : 0
    }
    host.keepKeyboardInSight()
  }

  const covers = (upper, lower) =>
    upper.x <= lower.x &&
    upper.y <= lower.y &&
    upper.x + upper.width >= lower.x + lower.width &&
    upper.y + upper.height >= lower.y + lower.height

  /**
   * The browser takes a picture of a page when it is next shown, which a covered one never is. So it
   * is lifted above the others for the moment, too faint to be seen.
   */
  function lift(id, isLifted) {
    if (isLifted) lifted.add(id)
    else lifted.delete(id)
    showLift(id)
  }

  /** A page that is shown meanwhile must be seen, whatever becomes of its picture. */
  function showLift(id) {
    const frame = frames.get(id)
    frame?.classList.toggle('lifted', lifted.has(id) && Number(frame.style.zIndex) < 1)
  }

  /** Whether no part of the view is to be seen: it is hidden, or another covers it. */
  const isUnseen = (id) => frames.get(id)?.tabIndex === -1

  /** How much of the view has room in the window, in the screen's measure; null when all of it has. */
  function visiblePart(id) {
    const { clientWidth: width, clientHeight: height } = stage
    const place = places.get(id)
    if (!place || covers({ x: 0, y: 0, width, height }, place)) return null
    const zoom = outerWidth / innerWidth
    return {
      width: Math.floor(Math.max(100, Math.min(place.width, width - place.x)) * zoom),
      height: Math.floor(Math.max(100, Math.min(place.height, height - place.y)) * zoom),
    }
  }

  /** Out of sight for the browser, too, which draws hidden pages otherwise. */
  function putAside(id, isAside) {
    const frame = frames.get(id)
    if (frame) frame.style.display = isAside ? 'none' : ''
  }

  function reload(id) {
    frames.get(id)?.reload()
  }

  function stop(id) {
    frames.get(id)?.stop()
  }

  /** Only for the user, who sees the page. */
  function print(id) {
    const frame = frames.get(id)
    if (frame?.tabIndex === 0) frame.print()
  }

  async function setZoom(id, factor) {
    const frame = frames.get(id)
    await frame?.setZoomMode('per-view')
    await frame?.setZoom(factor)
  }

  return {
    addFrame,
    adoptWindow,
    admitFrame,
    discardWindow,
    removeFrame,
    clearData,
    reload,
    stop,
    print,
    arrange,
    putAside,
    lift,
    isUnseen,
    visiblePart,
    setZoom,
  }
}
