import { readFile } from 'node:fs/promises'
import { expect, it } from 'vitest'
import { slantedFont } from './slant'

/** The edges of each glyph that draws something. */
function boxesIn(font: Uint8Array) {
  const view = new DataView(font.buffer, font.byteOffset)
  const startOf = (tag: string) => {
    for (let at = 12; ; at += 16) {
      if (String.fromCharCode(...font.subarray(at, at + 4)) === tag) return view.getUint32(at + 8)
    }
  }
  const [head, loca, glyf] = [startOf('head'), startOf('loca'), startOf('glyf')]
  const isLong = view.getInt16(head + 50) === 1
  const place = (glyph: number) =>
    glyf + (isLong ? view.getUint32(loca + glyph * 4) : view.getUint16(loca + glyph * 2) * 2)
  return Array.from({ length: view.getUint16(startOf('maxp') + 4) }, (_, glyph) => glyph)
    .filter((glyph) => place(glyph + 1) > place(glyph))
    .map((glyph) => [2, 4, 6, 8].map((at) => view.getInt16(place(glyph) + at)))
}

it('leans every glyph to the right, and keeps its height', async () => {
  const font = new Uint8Array(await readFile(`${import.meta.dirname}/rare/rare-400.ttf`))
  const [upright, slanted] = [boxesIn(font), boxesIn(slantedFont(font))]
  expect(slanted).toHaveLength(upright.length)
  const heights = (boxes: number[][]) => boxes.map(([, bottom, , top]) => [bottom, top])
  expect(heights(slanted)).toEqual(heights(upright))
  const widened = slanted.filter(([left = 0, , right = 0], glyph) => {
    const [before = 0, , after = 0] = upright[glyph]!
    return right - left > after - before
  })
  expect(widened.length).toBeGreaterThan(upright.length * 0.9)
})
