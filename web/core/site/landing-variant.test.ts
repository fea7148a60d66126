import { beforeEach, expect, test, vi } from 'vitest'
import { landingRuleRef, readLandingAssignment } from './landing-assignment'
import { landingAssignmentKey } from './landing-question'
import { currentLandingVariant, resolveLandingVariant } from './landing-variant'

const asked: string[] = []
let result: unknown
const chosen = { variant: 'brand-v1', ruleId: 12, armId: 'b', copy: { heroCta: '试试' } }
const stored = () => readLandingAssignment(localStorage.getItem(landingAssignmentKey))

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('device_id', 'device-1')
  document.documentElement.classList.add('lp-pending')
  asked.length = 0
  result = chosen
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    return Response.json({ result })
  })
})

async function visit(address: string, channel?: string) {
  history.replaceState(null, '', address)
  resolveLandingVariant(channel)
  const { assignment, pending } = currentLandingVariant()
  return { assignment, answer: await pending }
}

test('the answer serves the next visit from the same channel at once', async () => {
  expect((await visit('/', 'wechat')).answer).toMatchObject({ ...chosen, channel: 'wechat' })
  expect(asked).toEqual(['/api/landing/resolve?channel=wechat&deviceId=device-1'])
  const next = await visit('/', 'wechat')
  expect(next.assignment).toMatchObject(chosen)
  expect(next.answer).toBeUndefined()
  expect(asked).toHaveLength(2)
  expect((await visit('/', 'basic')).assignment).toBeNull()
  expect(asked[2]).toBe('/api/landing/resolve?deviceId=device-1')
})

test('a forced rule is asked for and not stored; a malformed one is ignored', async () => {
  expect((await visit('/?lp_rule=3&lp_arm=b')).answer).toMatchObject(chosen)
  expect(asked[0]).toBe('/api/landing/resolve?lp_rule=3&lp_arm=b')
  expect(stored()).toBeNull()
  await visit('/?lp_rule=0&lp_arm=b')
  await visit('/?lp_rule=3&lp_arm=bb')
  expect(asked.slice(1).every((url) => url.endsWith('?deviceId=device-1'))).toBe(true)
})

test('a page that is shown already keeps its texts; the answer serves the next visit', async () => {
  document.documentElement.classList.remove('lp-pending')
  expect(await visit('/')).toEqual({ assignment: null, answer: undefined })
  await vi.waitFor(() => expect(stored()).toMatchObject(chosen))
})

test('a preview asks nobody, and other pages have no version', async () => {
  const { assignment } = await visit('/?lp_preview=brand-v1')
  expect(assignment).toMatchObject({ variant: 'brand-v1', preview: true })
  expect(landingRuleRef(assignment)).toEqual({ ruleId: '0', armId: '', variant: 'brand-v1' })
  expect(await visit('/about')).toEqual({ assignment: null, answer: undefined })
  expect(asked).toHaveLength(0)
})

test('a version this page does not know counts as none', async () => {
  await visit('/')
  result = { ...chosen, variant: 'later' }
  await visit('/')
  await vi.waitFor(() => expect(stored()).toBeNull())
  expect((await visit('/')).answer).toBeNull()
})
