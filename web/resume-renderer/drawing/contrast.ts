import { hexColor, parseRgbColor, type Rgb } from './colors'

/** What large letters and icons need to be read, and what small ones are read well with. */
const LEAST = 3
const GOOD = 4.5

/** How bright a colour is to the eye, from 0 to 1. */
function luminance({ red, green, blue }: Rgb): number {
  const [r = 0, g = 0, b = 0] = [red, green, blue].map((part) => {
    const share = part / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

function contrast(one: Rgb, other: Rgb): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].toSorted((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

const BLACK: Rgb = { red: 0, green: 0, blue: 0 }
const WHITE: Rgb = { red: 255, green: 255, blue: 255 }
const read = (color: string): Rgb => parseRgbColor(color) ?? BLACK

/** The first of the résumé's colours that can be read on a filled ground, else black or white. */
export function inkOn(ground: string, ...colors: string[]): string {
  const under = read(ground)
  const fit = colors.find((color) => contrast(read(color), under) >= LEAST)
  return fit ?? hexColor(contrast(BLACK, under) > contrast(WHITE, under) ? BLACK : WHITE)
}

/** The colour itself where it can be read on the paper, else a stronger one of its kind. */
export function readableOn(paper: string, color: string): string {
  const under = read(paper)
  const own = read(color)
  if (contrast(own, under) >= LEAST) return color
  const ink = contrast(BLACK, under) > contrast(WHITE, under) ? BLACK : WHITE
  const mixed = (share: number): Rgb => ({
    red: own.red + (ink.red - own.red) * share,
    green: own.green + (ink.green - own.green) * share,
    blue: own.blue + (ink.blue - own.blue) * share,
  })
  const shares = Array.from({ length: 20 }, (_, step) => step / 20)
  return hexColor(mixed(shares.find((share) => contrast(mixed(share), under) >= GOOD) ?? 1))
}
