import { expect, test } from 'vitest'
import { captchaRegionForFrame, mapCaptchaPoint } from './captcha-region'

const region = {
  x: 0.25,
  y: 0.5,
  width: 0.5,
  height: 0.25,
  viewportWidth: 1280,
  viewportHeight: 720,
}

test('a captcha’s region holds for its own viewport only', () => {
  expect(captchaRegionForFrame(region, { width: 1280, height: 720 })).toBe(region)
  expect(captchaRegionForFrame(region, { width: 1280, height: 721 })).toBeNull()
  expect(mapCaptchaPoint(1.4, -0.2, region)).toEqual({ x: 0.75, y: 0.5 })
  expect(mapCaptchaPoint(1.4, -0.2)).toEqual({ x: 1, y: 0 })
})
