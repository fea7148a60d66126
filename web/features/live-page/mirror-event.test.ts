import { expect, test } from 'vitest'
import type { MirrorEvent } from '@/web/model/browsers/dom-stream'
import { IframeEventSanitizer } from './mirror-event'

const frame = (id: number, attributes: object) => ({
  id,
  tagName: 'IFRAME',
  attributes,
  childNodes: [],
})
const change = (id: number, attributes: object): MirrorEvent => ({
  type: 3,
  data: { source: 0, adds: [], attributes: [{ id, attributes }] },
})

test('a mirrored frame never gets an address or more rights, however they come', () => {
  const sanitizer = new IframeEventSanitizer()
  const outside = { src: 'https://a.example', srcdoc: '<script>', sandbox: 'allow-scripts' }
  const body = { id: 1, tagName: 'body', attributes: {}, childNodes: [frame(2, { ...outside })] }
  const snapshot = { type: 2, data: { node: body } }
  const added = {
    type: 3,
    data: { source: 0, adds: [{ node: frame(3, { ...outside }) }], attributes: [] },
  }
  const changed = [
    change(2, { ...outside }),
    change(3, { ...outside }),
    change(9, { src: 'a.png' }),
  ]
  for (const event of [snapshot, added, ...changed]) sanitizer.sanitise(event)

  const closed = { sandbox: 'allow-same-origin' }
  expect(body.childNodes[0]?.attributes).toEqual(closed)
  expect(added.data.adds[0]?.node.attributes).toEqual(closed)
  expect(changed).toEqual([change(2, closed), change(3, closed), change(9, { src: 'a.png' })])
})

test('a mirrored page never tells other sites where it is looked at', () => {
  const sanitizer = new IframeEventSanitizer()
  const picture = { src: 'https://a.example/1.png', referrerpolicy: 'unsafe-url' }
  const wish = { name: 'referrer', content: 'unsafe-url' }
  const children = [
    { id: 2, tagName: 'img', attributes: picture },
    { id: 3, tagName: 'meta', attributes: wish },
  ]
  sanitizer.sanitise({ type: 2, data: { node: { id: 1, childNodes: children } } })
  expect([picture, wish]).toEqual([
    { src: 'https://a.example/1.png' },
    { name: 'referrer', content: 'no-referrer' },
  ])
})

test('passwords, files and rich text take nothing in, also when they change', () => {
  const sanitizer = new IframeEventSanitizer()
  const node = (id: number, tagName: string, attributes: Record<string, unknown>) => ({
    id,
    tagName,
    attributes,
  })
  const password = node(2, 'input', { type: 'password', value: '****' })
  const rich = node(3, 'div', { contenteditable: 'true' })
  const text = node(4, 'input', { type: 'text', value: 'a' })
  const body = { id: 1, tagName: 'body', attributes: {}, childNodes: [password, rich, text] }
  sanitizer.sanitise({ type: 2, data: { node: body } })
  expect(password.attributes).toMatchObject({ disabled: '' })
  expect(password.attributes).not.toHaveProperty('value')
  expect(rich.attributes).toMatchObject({ contenteditable: 'false', tabindex: '0' })
  expect(text.attributes).toEqual({ type: 'text', value: 'a' })

  const opened = change(2, { disabled: null, type: 'text' })
  sanitizer.sanitise(opened)
  expect(opened.data?.['attributes']).toMatchObject([{ attributes: { disabled: '' } }])
})
