import { expect, test } from 'vitest'
import { webAddress } from './web-address'

test.each([
  [' github.com/xiaolan ', 'https://github.com/xiaolan'],
  ['localhost:3000/cv', 'https://localhost:3000/cv'],
  ['http://example.com', 'http://example.com'],
  ['mailto:1@example.com', 'mailto:1@example.com'],
  ['tel:13800138000', 'tel:13800138000'],
  ['', ''],
])('%j leads to %j', (written, address) => {
  expect(webAddress(written)).toBe(address)
})
