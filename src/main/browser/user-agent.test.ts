import { expect, test } from 'vitest'
import { siteUserAgent } from './user-agent'

test('sites see a plain browser', () => {
  const own = 'Mozilla/5.0 (X11)  岚舟求职/1.2.0 Chrome/156.0 Shell/9.1 Safari/537.36'
  expect(siteUserAgent(own, 'Shell')).toBe('Mozilla/5.0 (X11) Chrome/156.0 Safari/537.36')
})
