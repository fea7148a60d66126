import { Replayer } from 'rrweb'
import type { MirrorEvent } from '@/web/model/browsers/dom-stream'
import { replayedPageRules } from '@/web/model/browsers/replay-actions'
import { formFieldOf } from './input-rules'
import { mouseActs } from './mirror-event'

/** Recorders that bring a page's pictures, fonts and styles along are rare: it loads them itself. */
const POLICY =
  "default-src 'none'; img-src data: http: https:; font-src data: http: https:; media-src data:; style-src 'unsafe-inline' http: https:"

/** The remote page alone decides where it is scrolled to. */
const RULES = [...replayedPageRules, '* { overflow-anchor: none !important }']

const MARK_LASTS = 1500

function add(parent: HTMLElement, style: string): HTMLElement {
  const element = document.createElement('div')
  element.style.cssText = style
  parent.append(element)
  return element
}

/**
 * Opens a document anew, at no address. Browsers tell its address to the sites of pictures that its
 * styles name, whatever policy it has, and `open` gives it that of the page which calls: here an empty
 * frame, for a listener acts for the page that its function is from.
 */
function openNowhere(target: Document, place: HTMLElement): void {
  const frame = document.createElement('iframe')
  place.append(frame)
  const { Document: Empty, document: empty } = frame.contentWindow as Window & typeof globalThis
  const open = Empty.prototype.open.bind(target) as () => void
  empty.addEventListener('open', open)
  empty.dispatchEvent(new Event('open'))
  frame.remove()
}

/** A remote page, built anew from what its browser tells of it. No script runs in it. */
export class PageMirror {
  readonly layer: HTMLElement
  readonly #box: HTMLElement
  readonly #replayer: Replayer
  readonly #marks: HTMLElement
  #size = { width: 0, height: 0 }
  scale = 1

  /** `rebuilt` is called with each new document in it. */
  constructor(surface: HTMLElement, rebuilt: () => void) {
    this.layer = add(surface, 'position: absolute; inset: 0; overflow: auto hidden')
    this.#box = add(this.layer, 'margin-inline: auto; height: 100%; overflow: clip')
    this.hide()
    this.#replayer = new Replayer([], {
      root: this.#box,
      liveMode: true,
      mouseTail: false,
      showWarning: false,
      triggerFocus: false,
      pauseAnimation: false,
      useVirtualDom: false,
      insertStyleRules: RULES,
    })
    const { wrapper, iframe } = this.#replayer
    wrapper.querySelector('.replayer-mouse')?.remove()
    wrapper.style.cssText = 'position: relative; transform-origin: 0 0'
    iframe.style.cssText = 'display: block; border: 0; background: white'
    iframe.sandbox.value = 'allow-same-origin'
    iframe.title = '远端超清网页'
    iframe.inert = true
    this.#limitLoading()
    this.#marks = add(
      wrapper,
      'position: absolute; inset: 0; overflow: hidden; pointer-events: none',
    )
    this.#replayer.on('fullsnapshot-rebuilded', rebuilt)
    this.#replayer.startLive()
    this.#replayer.enableInteract()
  }

  get frame(): HTMLIFrameElement {
    return this.#replayer.iframe
  }
  get document(): Document | null {
    return this.frame.contentDocument
  }
  nodeOf(id: number): Node | null {
    return this.#replayer.getMirror().getNode(id)
  }
  /** That of the next one around it which has one. */
  idOf(target: EventTarget | null): number | null {
    const mirror = this.#replayer.getMirror()
    let node = target as Node | null
    while (node && mirror.getId(node) < 1) {
      node = node.parentNode ?? (node as Partial<ShadowRoot>).host ?? null
    }
    return node && mirror.getId(node)
  }

  take(event: MirrorEvent): void {
    // What counts as past is applied at once: a moment later somebody may have typed on.
    this.#replayer.addEvent({ ...event, timestamp: 1 } as never)
    // It would keep all that ever happened.
    this.#replayer.service.state.context.events.splice(1)
  }

  resize(width: number, height: number): void {
    this.#size = { width, height }
  }
  /** The page keeps its width, and fills the height. */
  layOut(zoom: number): void {
    const { width } = this.#size
    if (width === 0) return
    const { clientWidth, clientHeight } = this.layer
    this.scale = (clientWidth / width || 1) * zoom
    const { wrapper, iframe } = this.#replayer
    const height = Math.max(1, Math.round(clientHeight / this.scale))
    this.#box.style.width = `${Math.round(width * this.scale)}px`
    wrapper.style.transform = `scale(${this.scale})`
    for (const { style } of [wrapper, iframe]) {
      style.width = `${width}px`
      style.height = `${height}px`
    }
  }

  hide(): void {
    this.layer.style.visibility = 'hidden'
    this.layer.ariaHidden = 'true'
  }
  show(): void {
    this.layer.style.visibility = ''
    this.layer.ariaHidden = null
  }
  /** Whether it can be operated, or only looked at. */
  setInert(isInert: boolean): void {
    const body = this.document?.body
    if (isInert) (this.document?.activeElement as HTMLElement | null)?.blur?.()
    this.frame.inert = isInert
    if (body) body.inert = isInert
  }
  /** The page leads whoever is typing on to another field. */
  leadTo(id: number): void {
    const field = formFieldOf(this.nodeOf(id))
    if (document.activeElement === this.frame) field?.focus({ preventScroll: true })
  }
  /** Stays to be seen as it is. */
  freeze(): void {
    this.setInert(true)
    this.#replayer.pause()
    this.#replayer.timer.clear()
    this.#replayer.service.stop()
    this.#replayer.speedService.stop()
  }
  destroy(): void {
    this.freeze()
    this.layer.remove()
  }

  /** Draws where somebody has pressed or gone, for a moment. */
  showInteractionMark(type: number | undefined, id: number, at: { x?: number; y?: number }): void {
    const target = this.nodeOf(id) as Element | null
    const box = target && 'getBoundingClientRect' in target && target.getBoundingClientRect()
    if (!box || (box.width === 0 && box.height === 0)) return
    const look = 'position: absolute; border: 2px solid var(--color-accent);'
    const { x, y, width, height } = box
    const ring = { x: at.x ?? x + width / 2, y: at.y ?? y + height / 2 }
    const mark =
      type === mouseActs.focus
        ? add(
            this.#marks,
            `${look} border-radius: 4px; left: ${x - 4}px; top: ${y - 4}px; width: ${width + 8}px; height: ${height + 8}px`,
          ).animate({ opacity: [1, 0] }, 1200)
        : add(
            this.#marks,
            `${look} border-radius: 50%; width: 28px; height: 28px; left: ${ring.x - 14}px; top: ${ring.y - 14}px`,
          ).animate({ opacity: [1, 0], transform: ['scale(0.4)', 'scale(1.8)'] }, 600)
    const remove = () => (mark.effect as KeyframeEffect).target?.remove()
    mark.addEventListener('finish', remove)
    setTimeout(remove, MARK_LASTS)
  }

  #limitLoading(): void {
    const policy = document.createElement('meta')
    policy.httpEquiv = 'Content-Security-Policy'
    policy.content = POLICY
    const { document: mirrored } = this
    mirrored?.head.append(policy)
    // The replayer opens it before each page.
    if (mirrored) Object.assign(mirrored, { open: () => openNowhere(mirrored, this.#box) })
  }
}
