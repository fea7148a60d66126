import { deflateSync } from 'node:zlib'
import { afterEach, expect, test, vi } from 'vitest'
import { fetchInstalled } from '@/web/resume-renderer/testing/draw-pdf'
import { areCommon } from './common-characters'
import { cutFonts, loadResumeFonts } from './load'
import { woffToSfnt } from './woff'

afterEach(() => {
  vi.unstubAllGlobals()
})

const face = (src: string, weight = 400) => ({ family: 'Noto Sans', weight, italic: false, src })

test('a file that failed is told, and fetched again by the next render', async () => {
  const fetch = vi.fn<typeof globalThis.fetch>(fetchInstalled)
  vi.stubGlobal('fetch', fetch)
  fetch.mockImplementation(async (address) =>
    (address as string).endsWith('.ttf')
      ? new Response(null, { status: 404 })
      : fetchInstalled(address),
  )
  const address = '/resume-fonts/noto-sans-400.ttf'
  const failed = await loadResumeFonts([face(address)])
  expect(failed.missing).toEqual(['Noto Sans'])
  expect(failed.warnings).toEqual([`Font ${address}: HTTP 404`])
  fetch.mockImplementation(fetchInstalled)
  expect((await loadResumeFonts([face(address)])).missing).toEqual([])
})

test('a cut serves as long as it has the characters', async () => {
  vi.stubGlobal('fetch', fetchInstalled)
  const { faces } = await loadResumeFonts([face('/resume-fonts/noto-sans-sc-400.ttf')])
  const cut = (text: string) => {
    const characters = new Set(Array.from(text, (letter) => letter.codePointAt(0) ?? 0))
    return cutFonts(faces, [{ weight: 400, italic: false, characters }])[0]?.src ?? ''
  }
  const first = cut('简历')
  expect(first.length).toBeLessThan(200_000)
  expect(cut('历 Java')).toBe(first)
  expect(cut('简历投递').length).toBeGreaterThan(first.length)
})

test.each([
  ['简历 résumé：“90 %”……①②', true],
  ['淼堃赟', false],
  ['鄢烨韬', true],
])('%s is written with common characters: %s', (text, expected) => {
  expect(areCommon(Array.from(text, (letter) => letter.codePointAt(0) ?? 0))).toBe(expected)
})

test('a packed font unpacks table by table', async () => {
  const tables = ['aaaa', 'bbbbbbb', 'c'.repeat(100)]
  const packed = tables.map((table) =>
    table.length > 50 ? deflateSync(table) : Buffer.from(table),
  )
  const woff = Buffer.alloc(44 + 20 * 3 + 200)
  woff.write('wOFF')
  woff.writeUInt32BE(0x0001_0000, 4)
  woff.writeUInt16BE(3, 12)
  let offset = 44 + 20 * 3
  for (const [index, data] of packed.entries()) {
    const entry = 44 + 20 * index
    woff.write(`tab${index}`, entry)
    woff.writeUInt32BE(offset, entry + 4)
    woff.writeUInt32BE(data.length, entry + 8)
    woff.writeUInt32BE(tables[index]?.length ?? 0, entry + 12)
    woff.writeUInt32BE(77 + index, entry + 16)
    data.copy(woff, offset)
    offset += data.length
  }
  const font = Buffer.from(await woffToSfnt(woff))
  expect([0, 4, 6, 8, 10].map((at) => font.readUInt16BE(at))).toEqual([1, 3, 32, 1, 16])
  const unpacked = tables.map((_, index) => {
    const record = 12 + 16 * index
    const start = font.readUInt32BE(record + 8)
    return font.subarray(start, start + font.readUInt32BE(record + 12)).toString()
  })
  expect(unpacked).toEqual(tables)
  expect(font.length % 4).toBe(0)
})
