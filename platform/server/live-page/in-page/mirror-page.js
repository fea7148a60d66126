import dataAddress from '@/platform/chromium/in-page/data-address.js'
import offerNodeActs from './node-acts.js'
import offerPixels from './pixel-places.js'

/**
 * Hands over the records of a page for somebody elsewhere, who may ask its site for nothing: the site
 * would show him another captcha, or none. What the page has loaded is named, and follows apart.
 * Runs in the recorder's world, before it.
 */
export default function mirrorPage(send) {
  const [FULL_SNAPSHOT, CHANGE, META] = [2, 3, 4]
  const [MUTATION, MOUSE, INPUT, ADOPTED] = [0, 2, 5, 15]
  const FOCUS = 5
  /** Rules of the server's own, for those who only see pictures of a list. */
  const OWN_LISTS = 'select:is(:hover, :focus, :open)'
  const ELEMENT = 2
  /** Where the pictures of style sheets come in; no page has so many elements. */
  const SHEET_ID = 2_000_000_000
  /** Those for Chinese texts weigh more, and every computer has one. */
  const LARGEST_FONT = 300_000
  const WIDEST = 1600
  const pictureNames = { img: 'src', input: 'src', image: 'href' }
  const emptied = {
    img: ['srcset', 'sizes', 'loading', 'crossorigin'],
    source: ['src', 'srcset'],
    video: ['src', 'poster'],
    audio: ['src'],
    track: ['src'],
    embed: ['src'],
    object: ['data'],
    iframe: ['src', 'srcdoc', 'rr_src'],
    frame: ['src', 'rr_src'],
    link: ['href'],
    script: ['src'],
  }
  const mirror = () => window.rrwebRecord.record.mirror

  /** The view's input that the page has taken in last. */
  let cause = {}
  /** The field into which that goes letter by letter; the view has all of them already. */
  let written = 0
  /** What the view has to be given: of which element, as which attribute, from where. */
  let wanted = []

  const picture = (element) => element.currentSrc || element.src || element.href?.baseVal
  const want = (id, name, address) => {
    if (id > 0 && address && !address.startsWith('data:')) wanted.push({ id, name, address })
  }

  /** Takes the room of a picture that is on its way. */
  const room = ({ naturalWidth: width, naturalHeight: height }) =>
    `data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='${width}' height='${height}'/%3E`

  const absolute = (text) =>
    text.replace(/url\((["']?)(?!["']?(?:data:|#))(.*?)\1\)/g, (whole, _, address) =>
      URL.canParse(address, document.baseURI)
        ? `url("${new URL(address, document.baseURI).href}")`
        : whole,
    )

  const isReadable = (sheet) => {
    try {
      return sheet.cssRules !== null
    } catch {
      return false
    }
  }
  /** Of another site's sheet nothing can be told: its source takes its place. */
  function tidySheet({ sheet, href }, attributes) {
    if (sheet && !isReadable(sheet)) Object.assign(attributes, { _cssText: `@source "${href}";` })
  }

  function tidyAttributes(element, id, attributes, isNew) {
    const { localName } = element
    if (isNew || '_cssText' in attributes) tidySheet(element, attributes)
    for (const name of emptied[localName] ?? []) delete attributes[name]
    const name = pictureNames[localName]
    const address = attributes[name]
    if (typeof address === 'string' && !address.startsWith('data:')) {
      // The last picture stays until the next one is there.
      delete attributes[name]
      if (isNew && element.naturalWidth > 0) attributes[name] = room(element)
      if (isNew && (element.complete ?? true)) want(id, name, picture(element))
    }
    const { style } = attributes
    if (typeof style === 'string') attributes.style = absolute(style)
    else if (style) {
      for (const [property, value] of Object.entries(style)) {
        if (typeof value === 'string') style[property] = absolute(value)
      }
    }
  }

  function tidyNode(node) {
    const element = node.type === ELEMENT && mirror().getNode(node.id)
    if (element) tidyAttributes(element, node.id, node.attributes, true)
    for (const child of node.childNodes ?? []) tidyNode(child)
  }

  /** The documents of frames are seen as pictures. */
  const isWithinFrame = ({ id, adds = [], removes = [], texts = [], attributes = [] }) => {
    const [first] = [...adds.map(({ parentId }) => parentId), ...removes.map((one) => one.parentId)]
    const node = mirror().getNode(id ?? first ?? (texts[0] ?? attributes[0])?.id)
    return node && (node.ownerDocument ?? node) !== document
  }

  function tidy({ type, data }) {
    if (type === FULL_SNAPSHOT) {
      tidyNode(data.node)
      const html = data.node.childNodes.find(({ tagName }) => tagName === 'html')
      const sheet = {
        type: ELEMENT,
        tagName: 'style',
        attributes: {},
        childNodes: [],
        id: SHEET_ID,
      }
      html?.childNodes.push(sheet)
    }
    if (type !== CHANGE) return
    if (data.source === ADOPTED) {
      for (const style of data.styles ?? []) {
        style.rules = style.rules.filter(({ rule }) => !rule.includes(OWN_LISTS))
      }
    }
    if (data.source !== MUTATION) return
    for (const { node } of data.adds) tidyNode(node)
    for (const { id, attributes } of data.attributes) {
      const element = mirror().getNode(id)
      if (element) tidyAttributes(element, id, attributes, false)
    }
  }

  function tell(records = []) {
    const events = records.map((event) => JSON.stringify(event))
    const hasPixels = document.querySelector('canvas, iframe') !== null
    send(JSON.stringify({ events, cause, wanted, hasPixels }))
    wanted = []
  }

  const listening = new AbortController()
  const pixels = offerPixels()
  const offered = {
    end() {
      listening.abort()
      fetching.disconnect()
      window.vanduRecorder?.stop()
    },
    compare: () => window.vanduRecorder?.compareFields(),
    photograph: pixels.photograph,
    async readFont(address) {
      const reply = await fetch(address, { cache: 'force-cache' }).catch(() => null)
      const file = reply?.ok ? await reply.blob() : null
      return file && file.size < LARGEST_FONT ? dataAddress(file) : null
    },
    /** A photograph as light as it can be shown. */
    async lighten(photograph) {
      const bytes = Uint8Array.from(atob(photograph.split(',')[1]), (letter) =>
        letter.charCodeAt(0),
      )
      const whole = await createImageBitmap(new Blob([bytes]))
      const scale = Math.min(1, WIDEST / whole.width)
      const canvas = new OffscreenCanvas(whole.width * scale, whole.height * scale)
      canvas.getContext('2d')?.drawImage(whole, 0, 0, canvas.width, canvas.height)
      const light = await canvas.convertToBlob({ type: 'image/webp', quality: 0.8 })
      return light.size < bytes.length ? dataAddress(light) : photograph
    },
    /** What the page really has, for a view whose input has not reached it. */
    restore(input, id) {
      offered.follow(input)
      const field = mirror().getNode(id)
      const isSecret = field?.type === 'password' || field?.hasAttribute('data-rr-is-password')
      if (!field || isSecret) return
      const data = { source: INPUT, id, text: field.value, isChecked: field.checked === true }
      tell([{ type: CHANGE, data }])
    },
    /** Events of this page are due to the view's input from now on. */
    follow(input, field = null) {
      cause = input
      written = field ? mirror().getId(field) : 0
    },
  }
  /** Of an empty page, and of Chromium's own about a site that can't be reached, there is no record. */
  function tellUnrecorded() {
    const node = (id, more) => ({ id, attributes: {}, childNodes: [], ...more })
    const text = { type: 3, id: 6, textContent: '这个网页无法在这里显示，请切换网页模式查看。' }
    const style = 'margin: 20vh auto; text-align: center; font: 20px system-ui'
    const body = [
      node(5, { type: ELEMENT, tagName: 'p', attributes: { style }, childNodes: [text] }),
    ]
    const html = [
      node(3, { type: ELEMENT, tagName: 'head' }),
      node(4, { type: ELEMENT, tagName: 'body', childNodes: body }),
    ]
    const page = node(1, {
      type: 0,
      childNodes: [node(2, { type: ELEMENT, tagName: 'html', childNodes: html })],
    })
    const data = { node: page, initialOffset: { left: 0, top: 0 } }
    tell([
      { type: META, data: { href: location.href, width: innerWidth, height: innerHeight } },
      { type: FULL_SNAPSHOT, data },
    ])
  }

  /** A field that is made for a press has the keyboard before it has a number. */
  const isNewcomer = ({ source, type, id }) => source === MOUSE && type === FOCUS && id < 1
  function tellFocus() {
    const id = mirror().getId(document.activeElement)
    if (id > 0) tell([{ type: CHANGE, data: { source: MOUSE, type: FOCUS, id } }])
  }

  window.vanduMirrored = (text) => {
    const told = JSON.parse(text)
    if (told.some(({ data }) => isNewcomer(data))) setTimeout(tellFocus)
    const isKnown = ({ source, id }) => source === INPUT && id === written
    const events = told.filter(
      ({ type, data }) =>
        type !== CHANGE || !(data.isAttachIframe || isKnown(data) || isWithinFrame(data)),
    )
    for (const event of events) tidy(event)
    if (events.length > 0) tell(events)
  }

  const take = ({ target }) => {
    // Of another site's sheet that comes late the recorder tells nothing.
    const id = mirror().getId(target)
    if (id > 0 && target.sheet && !isReadable(target.sheet)) {
      const change = { id, attributes: {} }
      tidySheet(target, change.attributes)
      const data = { source: MUTATION, texts: [], removes: [], adds: [], attributes: [change] }
      tell([{ type: CHANGE, data }])
    }
    const name = pictureNames[target.localName]
    if (name) want(id, name, picture(target))
    if (wanted.length > 0) tell()
  }
  document.addEventListener('load', take, { capture: true, signal: listening.signal })

  // Also what a style sheet shows may come late.
  let timer
  const fetching = new PerformanceObserver((list) => {
    if (!list.getEntries().some((/** @type {any} */ one) => one.initiatorType === 'css')) return
    clearTimeout(timer)
    timer = setTimeout(tell, 50)
  })
  fetching.observe({ type: 'resource' })
  if (!location.protocol.startsWith('http')) tellUnrecorded()
  return { ...offered, act: offerNodeActs({ ...pixels, ...offered }) }
}
