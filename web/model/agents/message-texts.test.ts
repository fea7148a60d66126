import { expect, test } from 'vitest'
import { normalizeActArguments, stripSystemTimeSuffix, systemTimeMarker } from './message-texts'

const time = { now: '2026-12-31T08:00:00Z', timeZone: 'Asia/Shanghai', localTime: '16:00' }
const block = systemTimeMarker + JSON.stringify(time)
const badTime = systemTimeMarker + JSON.stringify({ ...time, now: 'soon' })

test.each([
  [`明天面试\n\n${block}`, '明天面试'],
  [block, ''],
  [`${block}\n${block}`, block],
  [`明天面试 ${block}`, `明天面试 ${block}`],
  [`明天面试\n${badTime}`, `明天面试\n${badTime}`],
  [`明天面试\n${systemTimeMarker}null`, `明天面试\n${systemTimeMarker}null`],
  ['明天面试', '明天面试'],
])('%j shows as %j', (text, shown) => {
  expect(stripSystemTimeSuffix(text)).toBe(shown)
})

test('an upload names its files without their folders', () => {
  const fill = { type: 'fill', files: ['/a/b'] }
  const upload = { type: 'upload', files: ['C:\\简历\\我的.pdf', '/home/u/photo.png', 'a.txt', 7] }
  const given = { actions: [upload, fill, null] }
  expect(normalizeActArguments('act', given)).toEqual({
    actions: [{ type: 'upload', files: ['我的.pdf', 'photo.png', 'a.txt', 7] }, fill, null],
  })
  expect(normalizeActArguments('look', given)).toBe(given)
})
