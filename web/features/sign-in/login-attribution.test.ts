import { beforeEach, expect, it } from 'vitest'
import { readLoginAttribution } from './login-attribution'

const invite = { source: 'invite', content: '58021' }
const store = (tracker: object, channel = 'invite') =>
  localStorage.setItem('attribution_data', JSON.stringify({ channel, tracker }))

beforeEach(() => localStorage.clear())

it('forgets the invitation of a visitor who dropped its code', () => {
  store({ utm: invite, originalUtm: { source: 'xhs' }, ai: 1 })
  expect(readLoginAttribution('VD18RP-15')).toMatchObject({
    channel: 'invite',
    tracker: { utm: invite },
  })
  expect(readLoginAttribution('')).toMatchObject({
    channel: 'xhs',
    tracker: { utm: { source: 'xhs' }, ai: 1 },
  })
  expect(readLoginAttribution('').tracker).not.toHaveProperty('originalUtm')

  store({ utm: invite })
  expect(readLoginAttribution('').channel).toBeUndefined()
  expect(readLoginAttribution('').tracker).not.toHaveProperty('utm')
})

it('sends a device id only when it is one', () => {
  localStorage.setItem('device_id', 'short')
  expect(readLoginAttribution(undefined).anonymousDeviceId).toBeUndefined()
  localStorage.setItem('device_id', 'device-0001')
  expect(readLoginAttribution(undefined).anonymousDeviceId).toBe('device-0001')
})
