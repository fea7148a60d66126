import { beforeEach, expect, test } from 'vitest'
import { captureAttribution, getStoredAttribution, normalizePartnerChannel } from './attribution'
import { detectSearchEngine } from './referrers'

const visit = (query: string, { path = '/', referrer = '' } = {}) =>
  captureAttribution({ path, query, referrer })

beforeEach(() => localStorage.clear())

test.each([
  ['pt_ab12cd！', 'pt_ab12cd'],
  ['ptab12cd', 'pt_ab12cd'],
  ['pt_ab12cdxyz', 'pt_ab12cd'],
  [' xiaohongshu。” ', 'xiaohongshu'],
  ['pt_', undefined],
  ['？', undefined],
  [7, undefined],
])('partner channel %s', (given, channel) => {
  expect(normalizePartnerChannel(given)).toBe(channel)
})

test('the last address that says something wins; a bare referrer only counts at first', () => {
  const kimi = { referrer: 'https://www.kimi.com/chat' }
  expect(visit('', kimi)).toMatchObject({
    channel: 'ai_kimi',
    tracker: { ai: { evidence: 'referrer', referrerHost: 'www.kimi.com' } },
  })
  expect(visit('', { referrer: 'https://www.baidu.com/s' })?.channel).toBe('ai_kimi')
  expect(visit('?utm_source=wechat', kimi)).toMatchObject({ channel: 'wechat' })
  expect(visit('?utm_source=Kimi&channel=campus')).toMatchObject({
    channel: 'campus',
    tracker: { ai: { platform: 'kimi', evidence: 'utm' } },
  })
  expect(getStoredAttribution()?.channel).toBe('campus')
})

test('an invitation keeps the campaign it was shared in beside its own', () => {
  const path = '/i/VD18RP-15'
  expect(visit('?utm_source=wechat', { path })).toMatchObject({
    channel: 'invite',
    tracker: { utm: { source: 'invite', content: '58021' }, originalUtm: { source: 'wechat' } },
  })
  localStorage.clear()
  expect(visit('', { path: '/i/VD18RP-16' })).toBeNull()
})

test('campaign parameters name the channel when nothing else does', () => {
  expect(visit('?bd_vid=7&hmsr=feed&agent=x')).toMatchObject({
    channel: 'baidu',
    tracker: { baidu: { vid: '7', source: 'feed', agent: 'feed' } },
  })
  expect(visit('?tracker={"own":1}&dy_share_id=3')?.tracker).toEqual({
    douyin: { shareId: '3' },
    own: 1,
  })
})

test.each([
  ['https://www.google.com.hk/', 'google'],
  ['https://google.de/', 'google'],
  ['https://www.so.com/s?q=1', '360'],
  ['https://notbaidu.com/', null],
  ['not an address', null],
])('search engine of %s', (referrer, engine) => {
  expect(detectSearchEngine(referrer)).toBe(engine)
})

test('a garbled record reads as none', () => {
  localStorage.setItem('attribution_data', '[1]')
  expect(getStoredAttribution()).toBeNull()
  localStorage.setItem('attribution_data', '{"channel":"pt_ab12cd。"}')
  expect(getStoredAttribution()?.channel).toBe('pt_ab12cd')
  expect(localStorage.getItem('attribution_data')).not.toContain('。')
})
