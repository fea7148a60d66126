import { expect, test } from 'vitest'
import { viewportClip } from './screenshot-clip'

test.each([
  ['in view', 1200, { x: 200, y: 400, width: 400, height: 100 }, { width: 200, height: 50 }],
  ['below it', 5000, { x: 200, y: 1199, width: 400, height: 1 }, { width: 200, height: 1 }],
])('an element %s', (_place, y, rect, output) => {
  const clip = { x: 100, y, width: 200, height: 50 }
  const picture = { width: 1600, height: 1200 }
  expect(viewportClip(clip, { x: 0, y: 1000 }, 2, picture)).toEqual({ rect, output })
})
