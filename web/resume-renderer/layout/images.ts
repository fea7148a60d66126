import type { HostNode } from '@/web/resume-renderer/drawing/element-tree'
import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { toBase64 } from './base64'
import { without } from './box-style'
import { joined } from './bytes'
import type { EngineBox, EngineImage } from './engine-nodes'
import { imageMediaTypes, sniffImageFormat } from './image-format'

export interface LoadedImage {
  /** A data address, as encoded text. */
  src: Uint8Array
  /** In pixels. */
  width: number
  height: number
}

export type ReadImage = (source: string) => Promise<Uint8Array<ArrayBuffer>>

const MAX_BYTES = 12_000_000
/** Base64 of the most bytes, and the address's own head. */
const MAX_DATA_ADDRESS = 16_800_100
const MAX_PIXELS = 25_000_000
const TIME_LIMIT = 10_000

export function collectImageSources(nodes: readonly HostNode[]): string[] {
  const sources = new Set<string>()
  const collect = (node: HostNode) => {
    if (node.type === '#text') return
    const { src } = node.props
    if (node.type === 'Image' && typeof src === 'string' && src !== '') sources.add(src)
    for (const child of node.children) collect(child)
  }
  for (const node of nodes) collect(node)
  return [...sources]
}

/** Those of the last résumé: while one types, the same photo comes with every render. */
let known: ReadonlyMap<string, LoadedImage> = new Map()

/** A picture that can't be read is left out of the résumé; it never fails a render. */
export async function loadResumeImages(
  sources: readonly string[],
  read: ReadImage = fetchImageBytes,
): Promise<{ images: Map<string, LoadedImage>; warnings: string[] }> {
  const images = new Map<string, LoadedImage>()
  const warnings: string[] = []
  await Promise.all(
    sources.map(async (source) => {
      try {
        images.set(source, known.get(source) ?? (await accept(await read(source))))
      } catch (error) {
        const reason = error instanceof Error ? error.message : String(error)
        warnings.push(`Picture ${source.slice(0, 80)}: ${reason}`)
      }
    }),
  )
  known = images
  return { images, warnings }
}

async function accept(bytes: Uint8Array<ArrayBuffer>): Promise<LoadedImage> {
  const found = sniffImageFormat(bytes)
  if (!found) throw new Error('not a PNG, JPEG or WebP image')
  const { format, width, height, isTurned, isForPress } = found
  if (bytes.length > MAX_BYTES || width < 1 || height < 1 || width * height > MAX_PIXELS) {
    throw new Error('Image exceeds size limit')
  }
  if (isTurned || isForPress) return redraw(bytes)
  return { src: dataAddress(imageMediaTypes[format], bytes), width, height }
}

const dataAddress = (type: string, bytes: Uint8Array) =>
  joined([`data:${type};base64,`, toBase64(bytes)])

/**
 * As pages show it. The layout engine would lay a photo on its side, and PDF readers show the colours
 * of a printing press as noise.
 */
async function redraw(bytes: Uint8Array<ArrayBuffer>): Promise<LoadedImage> {
  const photo = await createImageBitmap(new Blob([bytes]))
  const { width, height } = photo
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')?.drawImage(photo, 0, 0)
  photo.close()
  const upright = await canvas.convertToBlob({ type: imageMediaTypes.jpeg, quality: 0.92 })
  return { src: dataAddress(upright.type, await bytesOf(upright)), width, height }
}

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer())

export async function fetchImageBytes(source: string): Promise<Uint8Array<ArrayBuffer>> {
  if (source.startsWith('data:') && source.length > MAX_DATA_ADDRESS) {
    throw new Error('Image exceeds 12 MB')
  }
  const response = await fetch(source, { signal: AbortSignal.timeout(TIME_LIMIT) })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  if (!response.body) throw new Error('Image has no body')
  const reader = response.body.getReader()
  try {
    const chunks: Uint8Array[] = []
    let size = 0
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return joined(chunks)
      size += value.length
      if (size > MAX_BYTES) throw new Error('Image exceeds 12 MB')
      chunks.push(value)
    }
  } finally {
    // Otherwise a refused picture would go on arriving.
    reader.cancel().catch(() => {})
  }
}

/** The engine only stretches pictures: the other fits are drawn larger or smaller in a clipping box. */
export function placeImage(image: LoadedImage, given: EngineStyle): EngineBox | EngineImage {
  const { objectFit, aspectRatio = 0 } = given
  const style = without(given, ['objectFit', 'aspectRatio'])
  const ratio = aspectRatio > 0 ? aspectRatio : image.width / image.height
  let width = numeric(style.width)
  let height = numeric(style.height)
  if (width === undefined && height !== undefined) width = height * ratio
  else if (height === undefined && width !== undefined) height = width / ratio
  const picture = (size: { width?: number; height?: number }, rest: EngineStyle): EngineImage => ({
    type: 'image',
    src: image.src,
    style: rest,
    ...size,
  })
  if (width === undefined || height === undefined || !objectFit || objectFit === 'fill') {
    return picture({ width, height }, style)
  }
  const scale = fitScale(objectFit, width / image.width, height / image.height)
  const drawn = { width: image.width * scale, height: image.height * scale }
  return {
    type: 'box',
    style: { position: 'relative', ...style, width, height, overflow: 'hidden' },
    children: [
      {
        type: 'box',
        style: {
          position: 'absolute',
          left: (width - drawn.width) / 2,
          top: (height - drawn.height) / 2,
        },
        children: [picture(drawn, {})],
      },
    ],
  }
}

function fitScale(fit: string, across: number, down: number) {
  if (fit === 'cover') return Math.max(across, down)
  if (fit === 'none') return 1
  return fit === 'scale-down' ? Math.min(1, across, down) : Math.min(across, down)
}

const numeric = (value: unknown) => (typeof value === 'number' ? value : undefined)
