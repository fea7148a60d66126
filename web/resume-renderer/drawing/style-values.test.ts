import { expect, test } from 'vitest'
import { normalizeColor, toHexColor } from './colors'
import type { Style } from './style'
import { convertStyleValues, flattenTranslucentColors } from './style-values'

const context = { fontSize: 10 }

test.each<[Style, object]>([
  [
    { marginTop: '1in', marginLeft: '2em', fontSize: 12 },
    { marginTop: 72, marginLeft: 24, fontSize: 12 },
  ],
  [
    { lineHeight: '18pt', fontSize: 12 },
    { lineHeight: 1.5, fontSize: 12 },
  ],
  [{ lineHeight: '150%' }, { lineHeight: 1.5 }],
  [
    { width: 40, height: 30, borderRadius: '50%' },
    { width: 40, height: 30, borderRadius: 15 },
  ],
  [{ fontFamily: ['Times-Roman', 'serif'] }, { fontFamily: 'Times, serif' }],
  [
    { display: 'block', alignSelf: 'auto', fontWeight: 'SemiBold' },
    { display: 'flex', fontWeight: 600 },
  ],
  [
    { padding: '4 2mm', textTransform: 'upperfirst' },
    { padding: `4 ${144 / 25.4}`, textTransform: 'capitalize' },
  ],
  [{ transform: 'rotate(0deg)', borderStyle: 'solid', margin: 'auto' }, { margin: 'auto' }],
])('%j is %j to the engine', (style, expected) => {
  expect(convertStyleValues(style, context)).toEqual({
    style: expected,
    dropped: [],
    hidden: false,
  })
})

test('what the engine lacks is dropped with a report', () => {
  const style = {
    position: 'fixed',
    width: '10vw',
    transform: 'rotate(5deg)',
    lineHeight: 'normal',
    top: '5%',
  }
  expect(convertStyleValues(style as Style, context)).toMatchObject({
    style: {},
    dropped: ['position', 'width', 'transform', 'lineHeight', 'top'],
  })
})

test('translucent colours are mixed with what lies behind them', () => {
  const white = { red: 255, green: 255, blue: 255 }
  const style = {
    backgroundColor: 'rgba(0, 0, 0, 0.5)',
    color: '#ffffff00',
    borderColor: '#ffffff80',
    borderTopColor: 'rgba(0, 0, 0, 0)',
  }
  expect(flattenTranslucentColors(style, white)).toEqual({
    style: { backgroundColor: '#808080', borderColor: '#c0c0c0', borderTopColor: '#808080' },
    backdrop: { red: 127.5, green: 127.5, blue: 127.5 },
  })
})

test.each([
  ['#1aF8', '#11aaFF88'],
  ['RGB(10% 0 0 / 50%)', 'rgba(25.5, 0, 0, 0.5)'],
  ['Teal', '#008080'],
  ['constructor', undefined],
])('the colour %s is %s', (text, color) => {
  expect(normalizeColor(text)).toBe(color)
})

test.each([
  ['rgba(220, 38, 38, 0.4)', '#dc2626'],
  ['#abc', '#aabbcc'],
  ['rgb(10%, 99.6, 300)', '#1a64ff'],
  ['no colour', '#000000'],
])('a design colour %s becomes %s', (text, hex) => {
  expect(toHexColor(text)).toBe(hex)
})
