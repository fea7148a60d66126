import { expect, test } from 'vitest'
import { packPageFrame, unpackPageFrame } from './page-stream'

test('a picture arrives with its record, whatever script its page token is in', () => {
  const meta = { pageToken: '页-1', width: 1280, height: 800 }
  const jpeg = Uint8Array.of(0xff, 0xd8, 0, 7)
  const frame = packPageFrame(meta, jpeg)
  expect([...frame.subarray(0, 5)]).toEqual([0, 0, 0, frame.length - 8, 0x7b])
  expect(unpackPageFrame(frame.buffer)).toEqual({ meta, jpeg })
  expect(() => unpackPageFrame(Uint8Array.of(0, 0, 9, 9, 1).buffer)).toThrow()
})
