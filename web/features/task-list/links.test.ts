import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { directWebLinkRow, linkRecognitionSummary, submitButtonLabel } from './link-rows'
import {
  completeLinks,
  extractApplicationLinks,
  findUnread,
  isAnnouncementLink,
  isTypingInput,
  shortLinkText,
  textWithout,
} from './pasted-links'
import { useLinkRecognition } from './use-link-recognition'

it('finds the links in whatever was pasted, each once', () => {
  const text = `投递https://a.example/x，或 HTTPS://b.example/y?z=1。(http://127.0.0.1:5190/jobs)
    http://localhost/x https://a.example/x... https://a.example/x/`
  expect(extractApplicationLinks(text)).toEqual([
    'https://a.example/x',
    'HTTPS://b.example/y?z=1',
    'http://127.0.0.1:5190/jobs',
    'https://a.example/x/',
  ])
  const noted = `1、https://a.example/1（这个最好）【https://a.example/2】https://a.example/3这个也行
    https://a.example/4(周五截止) https://a.example/5: 内推
    https：//a.example/6 https://a.example/7https://a.example/8`
  expect(extractApplicationLinks(noted)).toEqual(
    [1, 2, 3, 4, 5, 6, 7, 8].map((n) => `https://a.example/${n}`),
  )
  const leadsOn = 'https://a.example/go?to=https://b.example/1'
  expect(extractApplicationLinks(leadsOn)).toEqual([leadsOn])
  expect(shortLinkText('https://www.a.example/jobs/')).toBe('a.example/jobs')
})

it('names what it cannot read, and keeps it when the rest is started', () => {
  const text = `青禾科技（周五截止）
https://a.example/1 联系 hr@a.example
hr@b.example
campus.c.example/jobs/3，www.d.example，e.example:8080/jobs/4
203.0.113.7:8080/zp/5 和 3.5/4.0
会用 Node.js 和 Vue.js，简历.pdf 已备好

海棠银行招聘两名实习生。
简历发 hr@haitang.example，3.5 天到岗

https://a.example/2`
  const unread = [
    'hr@b.example',
    'campus.c.example/jobs/3',
    'www.d.example',
    'e.example:8080/jobs/4',
    '203.0.113.7:8080/zp/5',
    'hr@haitang.example',
  ]
  expect(findUnread(text).map((one) => one.text)).toEqual(unread)
  const left = textWithout(text, new Set(['https://a.example/1']))
  expect(left).not.toContain('周五截止')
  expect(left).toContain('海棠银行招聘两名实习生。')
  expect(findUnread(left).map((one) => one.text)).toEqual(unread)
  expect(extractApplicationLinks(left)).toEqual(['https://a.example/2'])
  expect(extractApplicationLinks(completeLinks(left))).toEqual([
    'https://campus.c.example/jobs/3',
    'https://www.d.example',
    'https://e.example:8080/jobs/4',
    'http://203.0.113.7:8080/zp/5',
    'https://a.example/2',
  ])
})

it.each([
  ['https://job.jiangzhou.edu.cn/notice/1', true],
  ['https://www.qinghe.example/news/9', true],
  ['https://careers.qinghe.example/apply', false],
  ['https://careers.example', true],
  ['https://x.y.zhiye.com/campus', false],
  ['https://www.zhiye.com', false],
  ['ftp://qinghe.example/a', false],
  ['mailto:hr@qinghe.example', false],
])('%s is an announcement: %s', (link, expected) => {
  expect(isAnnouncementLink(link)).toBe(expected)
})

it.each([
  ['insertText', 'a', true],
  ['insertText', ' ', false],
  ['insertFromPaste', null, false],
  ['insertCompositionText', '链接', true],
  ['deleteContentBackward', null, true],
  ['insertLineBreak', null, false],
])('typing is told from pasting: %s %j', (inputType, data, expected) => {
  expect(isTypingInput({ inputType, data })).toBe(expected)
})

let asked: { url: string; taskId?: string }[][]
let reply: (request: SentRequest) => Response
const route = (url: string, more = {}) => ({ ...directWebLinkRow(url, 0), ...more })

beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  fakeNetwork((request) => {
    asked.push((request.body as { items: { url: string }[] }).items)
    return reply(request)
  })
  reply = () => answered({ items: asked.at(-1)!.map(({ url }) => route(url)) })
})
afterEach(() => void vi.useRealTimers())

function recognise(first: string[]) {
  const scope = effectScope()
  const links = ref(first)
  const isTyping = ref(false)
  const { rows } = scope.run(() => useLinkRecognition({ links, isOn: () => true, isTyping }))!
  return { links, isTyping, rows, leave: () => scope.stop() }
}
const notice = (n: number) => `https://notice.example/${n}`

it('asks about 45 pasted links half a second later, 20 at a time, one after another', async () => {
  const { rows } = recognise(Array.from({ length: 45 }, (_, n) => notice(n)))
  expect(linkRecognitionSummary(rows.value)).toContain('正在识别 45 个')
  await vi.advanceTimersByTimeAsync(499)
  expect(asked).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  expect(asked.map((items) => items.length)).toEqual([20, 20, 5])
  expect(submitButtonLabel(rows.value)).toBe('AI批量网申')
})

it('waits for who types, and asks about a known link only once', async () => {
  const { links, isTyping, rows } = recognise([])
  isTyping.value = true
  links.value = [notice(1)]
  await vi.advanceTimersByTimeAsync(2_900)
  expect(asked).toEqual([])
  isTyping.value = false
  await vi.advanceTimersByTimeAsync(600)
  links.value = []
  await vi.advanceTimersByTimeAsync(600)
  links.value = [notice(1), 'https://careers.qinghe.example/apply']
  await vi.advanceTimersByTimeAsync(600)
  expect(asked).toHaveLength(1)
  expect(rows.value.map(({ method }) => method)).toEqual(['web', 'web'])
})

it('asks on while an announcement is read, and gives up after five minutes', async () => {
  const taskId = 'a'.repeat(32)
  const reading = { state: 'resolving', method: null, applyUrl: null, taskId }
  reply = () => answered({ items: [route(notice(1), reading)] })
  const { rows } = recognise([notice(1)])
  await vi.advanceTimersByTimeAsync(4_000)
  expect(asked[1]).toEqual([{ url: notice(1), taskId }])
  await vi.advanceTimersByTimeAsync(301_000)
  expect(rows.value[0]).toMatchObject({ method: 'failed', reason: '识别超时，请稍后重新粘贴' })
})

it('says what became of a refused question, and nothing after the page is left', async () => {
  reply = () => refused(500)
  const { rows, links, leave } = recognise([notice(1)])
  await vi.advanceTimersByTimeAsync(600)
  expect(rows.value[0]).toMatchObject({ reason: '识别请求失败，请稍后重新粘贴' })
  links.value = [notice(2)]
  leave()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(asked).toHaveLength(1)
})
