import type { Picture, Rectangle, Size } from '@/platform/shell/port'
import type { HostPage } from './host-page'

export interface PictureSource {
  /** A PNG as Base64. */
  data: string
  host: HostPage
}

/** Cutting and scaling wait until the picture is asked for, and then happen in the browser. */
export function createPicture(source: PictureSource, area?: Rectangle, scaled?: Size): Picture {
  const whole = { x: 0, y: 0, ...pngSize(source.data) }
  const cut = area ?? whole
  const size = scaled ?? { width: cut.width, height: cut.height }
  const convert = async (type: string, quality: number) => {
    const data = await source.host.call('convert', {
      data: source.data,
      area: cut,
      size,
      type,
      quality,
    })
    return Buffer.from(data, 'base64')
  }
  return {
    size,
    empty: size.width === 0 || size.height === 0,
    crop: (part) => createPicture(source, cropped(cut, size, part), sizeOf(part)),
    resize: (wanted) => createPicture(source, cut, fullSize(size, wanted)),
    async toPng() {
      const isUntouched = area === undefined && scaled === undefined
      return isUntouched ? Buffer.from(source.data, 'base64') : convert('image/png', 100)
    },
    toJpeg: (quality) => convert('image/jpeg', quality),
  }
}

/** The part of the source that `part` of the shown picture covers. */
function cropped(cut: Rectangle, shown: Size, part: Rectangle): Rectangle {
  const across = cut.width / shown.width
  const down = cut.height / shown.height
  return {
    x: Math.round(cut.x + part.x * across),
    y: Math.round(cut.y + part.y * down),
    width: Math.max(1, Math.round(part.width * across)),
    height: Math.max(1, Math.round(part.height * down)),
  }
}

function sizeOf({ width, height }: Rectangle): Size {
  return { width, height }
}

function fullSize(size: Size, { width, height }: Partial<Size>): Size {
  const ratio = size.width / size.height
  return {
    width: Math.max(1, Math.round(width ?? (height ?? size.height) * ratio)),
    height: Math.max(1, Math.round(height ?? (width ?? size.width) / ratio)),
  }
}

/** A PNG begins with its signature and the header chunk: width and height stand at byte 16. */
function pngSize(data: string): Size {
  const head = Buffer.from(data.slice(0, 32), 'base64')
  if (head.length < 24) return { width: 0, height: 0 }
  return { width: head.readUInt32BE(16), height: head.readUInt32BE(20) }
}
