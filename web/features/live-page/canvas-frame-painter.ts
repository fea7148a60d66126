import type { PixelFrame } from '@/web/model/browsers/dom-stream'

interface Surface {
  canvas: HTMLCanvasElement
  picture: HTMLImageElement
  frame: PixelFrame
  sizes: MutationObserver
  isPainted: boolean
  /** Each property with what stood there before, and what stands there now. */
  background: Map<string, { before: string; priority: string; now: string }>
}

export const jpegAddress = (image: string) => `data:image/jpeg;base64,${image}`

/** What both boxes have in common. */
function overlap(one: DOMRectInit, other: DOMRectInit) {
  const x = Math.max(one.x!, other.x!)
  const y = Math.max(one.y!, other.y!)
  const width = Math.min(one.x! + one.width!, other.x! + other.width!) - x
  const height = Math.min(one.y! + one.height!, other.y! + other.height!) - y
  return width > 0 && height > 0 ? { x, y, width, height } : null
}

/**
 * Draws the pictures of canvases into their copies. Where no script runs a canvas shows nothing of its
 * own, so its drawing becomes its background.
 */
export function canvasFramePainter(nodeOf: (id: number) => Node | null) {
  const surfaces = new Map<number, Surface>()
  let frames: PixelFrame[] = []
  let request = 0

  function open(id: number, canvas: HTMLCanvasElement, frame: PixelFrame): Surface {
    const picture = canvas.ownerDocument.createElement('img')
    const repaint = () => void (surface.isPainted = false)
    const sizes = new MutationObserver(repaint)
    const surface: Surface = {
      canvas,
      picture,
      frame,
      sizes,
      isPainted: false,
      background: new Map(),
    }
    sizes.observe(canvas, { attributeFilter: ['width', 'height'] })
    picture.addEventListener('load', repaint)
    picture.src = jpegAddress(frame.image)
    surfaces.set(id, surface)
    return surface
  }

  function close(id: number, { canvas, sizes, background }: Surface): void {
    surfaces.delete(id)
    sizes.disconnect()
    canvas.getContext('2d')?.clearRect(0, 0, canvas.width, canvas.height)
    for (const [property, { before, priority, now }] of background) {
      if (canvas.style.getPropertyValue(property) !== now) continue
      canvas.style.setProperty(property, before, priority)
    }
  }

  const isDisturbed = ({ canvas, background }: Surface) =>
    [...background].some(([property, { now }]) => canvas.style.getPropertyValue(property) !== now)

  function paint(surface: Surface): void {
    const { canvas, picture, frame } = surface
    const { width, height, clip, content = { x: 0, y: 0, width, height } } = frame
    const isReady = picture.complete && picture.naturalWidth > 0
    if (!isReady || content.width <= 0 || content.height <= 0) return
    const pen = canvas.getContext('2d', { willReadFrequently: true })
    if (!pen) return
    pen.clearRect(0, 0, canvas.width, canvas.height)
    const part = overlap(clip, content)
    if (part) {
      const from = { x: picture.naturalWidth / clip.width, y: picture.naturalHeight / clip.height }
      const to = { x: canvas.width / content.width, y: canvas.height / content.height }
      pen.drawImage(
        picture,
        (part.x - clip.x) * from.x,
        (part.y - clip.y) * from.y,
        part.width * from.x,
        part.height * from.y,
        (part.x - content.x) * to.x,
        (part.y - content.y) * to.y,
        part.width * to.x,
        part.height * to.y,
      )
    }
    setBackground(surface, {
      'background-image': `url("${canvas.toDataURL()}")`,
      'background-size': '100% 100%',
      'background-origin': 'content-box',
      'background-clip': 'content-box',
      'background-repeat': 'no-repeat',
      'background-position': '0 0',
    })
    surface.isPainted = true
  }

  function setBackground({ canvas: { style }, background }: Surface, values: object): void {
    for (const [property, value] of Object.entries(values) as [string, string][]) {
      const known = background.get(property)
      const before = known?.before ?? style.getPropertyValue(property)
      const priority = known?.priority ?? style.getPropertyPriority(property)
      style.setProperty(property, value, 'important')
      background.set(property, { before, priority, now: style.getPropertyValue(property) })
    }
  }

  function render(): void {
    cancelAnimationFrame(request)
    const listed = new Map(frames.map((frame) => [frame.id, frame]))
    for (const [id, surface] of surfaces) {
      if (!listed.has(id) || nodeOf(id) !== surface.canvas) close(id, surface)
    }
    for (const [id, frame] of listed) {
      const canvas = nodeOf(id) as HTMLCanvasElement | null
      if (canvas?.localName !== 'canvas' || !canvas.isConnected) continue
      const surface = surfaces.get(id) ?? open(id, canvas, frame)
      if (surface.frame !== frame) {
        if (surface.frame.image !== frame.image) surface.picture.src = jpegAddress(frame.image)
        surface.frame = frame
        surface.isPainted = false
      }
      if (!surface.isPainted || isDisturbed(surface)) paint(surface)
    }
    if (frames.length > 0) request = requestAnimationFrame(render)
  }

  return {
    update(next: PixelFrame[]): void {
      frames = next
      render()
    },
    /** What is drawn stays. */
    stop(): void {
      frames = []
      cancelAnimationFrame(request)
      for (const { sizes } of surfaces.values()) sizes.disconnect()
      surfaces.clear()
    },
  }
}
