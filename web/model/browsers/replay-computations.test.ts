import { describe, expect, it } from 'vitest'
import { pixelFrameCandidates, placePixelFrames, visiblePixelFrames } from './pixel-overlays'
import type { PixelCapture } from './recording'
import {
  actorSegments,
  actorTrackBackground,
  extractReplayActions,
  pageAddressAt,
  REPLAY_ACTION_TAG,
} from './replay-actions'

const mark = (timestamp: number, payload: object = {}, tag = REPLAY_ACTION_TAG) => ({
  type: 5,
  timestamp,
  data: {
    tag,
    payload: { id: 'a', actor: 'agent', action: 'fill', phase: 'start', timestamp: 1, ...payload },
  },
})

describe('marks of browser actions', () => {
  it('are read in order, with the time of their event; broken ones are left out', () => {
    const events = [
      mark(300, { id: 'late' }),
      mark(200, { id: 'early' }),
      mark(100, { actor: 'site' }),
      mark(100, { action: 'x'.repeat(81) }),
      mark(Number.NaN),
      mark(100, {}, 'other'),
      { type: 5, timestamp: 100 },
    ]
    expect(extractReplayActions(events).map(({ id, timestamp }) => [id, timestamp])).toEqual([
      ['early', 200],
      ['late', 300],
    ])
  })

  const by = (actor: 'user' | 'agent', timestamp: number) => ({
    id: `${actor}${timestamp}`,
    actor,
    action: 'click',
    phase: 'start' as const,
    timestamp,
  })
  it.each([
    ['no mark', [], [['unknown', 0, 100]]],
    [
      'one actor',
      [by('agent', 25), by('agent', 50)],
      [
        ['unknown', 0, 25],
        ['agent', 25, 100],
      ],
    ],
    ['a mark at the very start', [by('user', 0)], [['user', 0, 100]]],
    [
      'marks at the end and after it',
      [by('agent', 0), by('user', 100), by('agent', 101)],
      [['agent', 0, 100]],
    ],
  ])('part the time line: %s', (_, marks, expected) => {
    const segments = actorSegments(marks, 0, 100)
    expect(segments.map((one) => [one.actor, one.startPercent, one.endPercent])).toEqual(expected)
  })

  it('colour the track with hard borders', () => {
    expect(actorTrackBackground([])).toBe('#e2e8f0')
    expect(actorTrackBackground(actorSegments([by('user', 50)], 0, 100))).toBe(
      'linear-gradient(to right, #e2e8f0 0.0000%, #e2e8f0 50.0000%, #3b82f6 50.0000%, #3b82f6 100.0000%)',
    )
  })
})

it('knows the page of a moment', () => {
  const page = (timestamp: number, href: string) => ({ type: 4, timestamp, data: { href } })
  const events = [page(10, 'https://a.example/'), page(20, 'https://b.example/')]
  expect([5, 10, 19, 25].map((time) => pageAddressAt(events, time))).toEqual([
    '',
    'https://a.example/',
    'https://a.example/',
    'https://b.example/',
  ])
})

describe('pictures of canvases and foreign frames', () => {
  const picture = (known: Partial<PixelCapture>): PixelCapture => ({
    id: 'chart',
    kind: 'canvas',
    timestamp: 1000,
    x: 10,
    y: 300,
    width: 100,
    height: 50,
    scrollX: 0,
    scrollY: 0,
    viewportWidth: 1280,
    viewportHeight: 800,
    pageUrl: 'https://a.example/',
    image: 'AAAA',
    ...known,
  })
  const shownAt = (offset: number, pixels: PixelCapture[], page = 'https://a.example/') =>
    visiblePixelFrames(pixelFrameCandidates(pixels, 1000), offset, page).map(
      ({ timestamp }) => timestamp,
    )

  it('show the newest one that is neither too old nor from the future', () => {
    const pixels = [picture({ timestamp: 31_000 }), picture({ timestamp: 11_000 })]
    expect(shownAt(40_000, pixels)).toEqual([31_000])
    expect(shownAt(29_800, pixels)).toEqual([31_000])
    expect(shownAt(29_700, pixels)).toEqual([11_000])
    expect(shownAt(91_000, pixels)).toEqual([])
  })

  it('belong to their page, or to every page when they name none', () => {
    const pixels = [picture({}), picture({ id: 'map', timestamp: 1001, pageUrl: '' })]
    expect(shownAt(0, pixels, 'https://b.example/')).toEqual([1001])
  })

  it('move with the replayed page and vanish beyond its upper edge', () => {
    const frames = pixelFrameCandidates([picture({})], 1000)
    const place = { scaleX: 0.5, scaleY: 0.5, scrollX: 0, scrollY: 100 }
    expect(placePixelFrames(frames, place)).toMatchObject([
      { key: 'chart:1000', left: 5, top: 100, width: 50, height: 25 },
    ])
    expect(placePixelFrames(frames, { ...place, scrollY: 351 })).toEqual([])
    expect(placePixelFrames(frames, { ...place, scaleX: 0 })).toEqual([])
  })
})
