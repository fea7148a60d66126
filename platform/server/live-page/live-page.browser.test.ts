import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { evaluate } from '@/platform/chromium/protocol'
import { openCloud, soon } from '@/platform/server/task-agent/testing'
import { launchInProcess } from '@/src/agent-worker/in-process'
import type { DomInputAction } from '@/web/model/browsers/dom-input'
import { DomStreamMessage, type PixelFrame } from '@/web/model/browsers/dom-stream'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const PAGE = `<!doctype html><meta charset="utf-8" /><link rel="stylesheet" href="FAR/far.css" />
  <img id="captcha" src="/captcha.svg" /><div id="near" style="background: url(/near.svg)">近</div>
  <canvas id="canvas" width="200" height="80"></canvas>
  <iframe id="frame" src="FAR/slider" style="width: 420px; height: 100px; border: 0"></iframe>
  <style>:root { --type: 9px serif } #done { font: var(--type); font-size: 14px }</style>
  <input id="fixed" value="已定" readonly /><input id="name" /><input id="free" /><input id="password" type="password" value="secret7" />
  <input id="day" type="date" /><select id="degree"><option>本科</option><option>硕士</option></select>
  <label><input id="agreed" type="checkbox" style="position: absolute; opacity: 0" />同意</label>
  <button id="done" onclick="this.textContent = '已按'">按</button>
  <p id="search" onclick="this.append(document.createElement('input')); this.lastChild.focus()">搜</p>
  <div id="code"><input id="digit" maxlength="1" /><input maxlength="1" /><input /><input maxlength="1" /></div>
  <div id="list" style="height: 60px; overflow: auto"><p style="height: 900px">长</p></div>
  <script>
    document.querySelector('#canvas').getContext('2d').fillRect(0, 0, 200, 80)
    const name = document.querySelector('#name')
    name.addEventListener('input', () => (name.value = name.value.toUpperCase()))
    document.querySelector('#code').addEventListener('input', ({ target }) => {
      target.value = target.value.slice(0, 1)
      target.nextElementSibling?.focus()
    })
  </script>`
const SLIDER = `<!doctype html><body style="margin: 0">
  <input type="range" min="0" max="100" value="0" style="width: 400px; margin: 20px 0" />`

/** A page with all that a copy of its document lacks, and how often each part was fetched. */
async function openSite() {
  const visits = new Map<string, number>()
  const site = createServer(({ url = '/' }, response) => {
    const count = (visits.get(url) ?? 0) + 1
    visits.set(url, count)
    const far = `http://localhost:${(site.address() as AddressInfo).port}`
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="30"><text>${count}</text></svg>`
    const [type, body] = url.endsWith('.svg')
      ? ['image/svg+xml', svg]
      : url === '/far.css'
        ? ['text/css', '#name { color: rgb(1, 2, 3); background: url(far.svg) }']
        : ['text/html', url === '/slider' ? SLIDER : PAGE.replaceAll('FAR', far)]
    response.writeHead(200, { 'content-type': type, 'cache-control': 'no-store' }).end(body)
  })
  await new Promise<void>((resolve) => site.listen(0, resolve))
  cleanUps.push(() => site.close().closeAllConnections())
  return { visits, address: `http://127.0.0.1:${(site.address() as AddressInfo).port}/` }
}

interface MirrorNode {
  id: number
  attributes?: { id?: string }
  childNodes?: MirrorNode[]
}
const listNodes = (node: MirrorNode): MirrorNode[] => [
  node,
  ...(node.childNodes ?? []).flatMap(listNodes),
]

/** A view that mirrors a task's browser. */
async function openMirror(server: string, taskId: string, token: string) {
  const address = `${server.replace('http', 'ws')}/api/apply/tasks/${taskId}/browser/dom`
  const socket = new WebSocket(`${address}?token=${token}`)
  cleanUps.push(() => socket.close())
  const clientId = crypto.randomUUID()
  const seen = { pageToken: '', events: [] as Extract<DomStreamMessage, { t: 'dom' }>[] }
  let frames: PixelFrame[] = []
  const results = new Map<number, (result: object) => void>()
  let seq = 0
  socket.on('message', (data: Buffer) => {
    const heard = JSON.parse(data.toString()) as { t: string; seq: number }
    if (heard.t === 'result') results.get(heard.seq)?.(heard)
    const message = DomStreamMessage.safeParse(heard).data
    if (message?.t === 'reset') Object.assign(seen, { pageToken: message.pageToken, events: [] })
    if (message?.t === 'dom') seen.events.push(message)
    if (message?.t === 'pixels') ({ frames } = message)
  })
  const idOf = (name: string) => {
    const snapshot = seen.events.find(({ event }) => event.type === 2)
    const root = snapshot?.event.data?.['node'] as MirrorNode
    return listNodes(root).find(({ attributes }) => attributes?.id === name)!.id
  }
  return {
    seen,
    idOf,
    /** What has come of an element since the page's first record. */
    told: (name: string) =>
      JSON.stringify(
        seen.events.filter(({ event }) => JSON.stringify(event).includes(`"id":${idOf(name)}`)),
      ),
    frame: (name: string) => frames.find(({ id }) => id === idOf(name)),
    act: (action: DomInputAction, pageToken = seen.pageToken) =>
      new Promise<object>((resolve) => {
        seq += 1
        results.set(seq, resolve)
        socket.send(JSON.stringify({ t: 'input', pageToken, clientId, seq, action }))
      }),
  }
}

it(
  'mirrors a page without asking its site again, and operates it',
  { timeout: 180_000 },
  async () => {
    const site = await openSite()
    const cloud = await openCloud({
      site: await startRecruitingSite(),
      launchAgent: launchInProcess,
    })
    cleanUps.push(() => cloud.end())
    const { id } = await cloud.tasks.create({ body: { url: 'https://campus.example/jobs/7' } })
    await cloud.reached(id, { status: 'IDLE' })
    const { front } = await cloud.server.browsers.reach(cloud.server.store.tasks.find(id)!)
    const view = await openMirror(cloud.address, id, cloud.token)
    const { seen, act, idOf, told, frame } = view
    await vi.waitFor(() => expect(seen.events.length).toBeGreaterThan(0), soon)
    const login = seen.pageToken

    const arrived = front.nextDocument(10_000)
    await front.page.send('Page.navigate', { url: site.address })
    await arrived
    await vi.waitFor(() => {
      expect(seen.pageToken).not.toBe(login)
      expect(told('captcha')).toContain('data:image/svg+xml;base64,')
      const all = JSON.stringify(seen.events)
      // Of another site's sheet, and the picture that it names.
      expect(all).toContain('rgb(1, 2, 3)')
      // Chromium's own text of that rule has an empty font.
      expect(all).toContain('font: var(--type); font-size: 14px')
      expect(all.match(/--file-\d+: url\(data:/g)).toHaveLength(2)
    }, soon)
    expect(site.visits.get('/captcha.svg')).toBe(1)
    expect(site.visits.get('/')).toBe(1)
    expect(JSON.stringify(seen.events)).not.toMatch(/secret7|url\(\\?"?http/)
    expect(await act({ type: 'click', id: 1 }, login)).toMatchObject({ ok: false })

    const inPage = (expression: string) => evaluate(front.page, expression)
    const name = idOf('name')
    await act({ type: 'click', id: name, position: { x: 5, y: 5 } })
    for (const value of ['li', 'lin', '林 lin', '林 n'])
      await act({ type: 'input', id: name, value })
    expect(await inPage('document.querySelector("#name").value')).toBe('林 N')
    const corrected = expect.objectContaining({ source: 5, id: name, text: '林 N' })
    const echo = { seq: 6, event: expect.objectContaining({ data: corrected }) }
    await vi.waitFor(() => expect(seen.events).toContainEqual(expect.objectContaining(echo)), soon)

    await act({ type: 'input', id: idOf('free'), value: 'shanghai' })
    expect(await inPage('document.querySelector("#free").value')).toBe('shanghai')

    // Typed before the view has heard that each digit leads on to the next box.
    const digit = idOf('digit')
    for (const value of ['1', '12', '1234']) await act({ type: 'input', id: digit, value })
    const digits = `[...document.querySelectorAll('#code input')].map(({ value }) => value).join()`
    expect(await inPage(digits)).toBe('1,2,3,4')

    const fixed = idOf('fixed')
    await act({ type: 'input', id: fixed, value: '已定了' })
    const kept = { data: expect.objectContaining({ source: 5, id: fixed, text: '已定' }) }
    await vi.waitFor(
      () =>
        expect(seen.events).toContainEqual(
          expect.objectContaining({ event: expect.objectContaining(kept) }),
        ),
      soon,
    )

    await act({ type: 'input', id: idOf('day'), value: '2027-07-01' })
    await act({ type: 'select', id: idOf('degree'), value: '硕士' })
    await act({ type: 'check', id: idOf('agreed'), checked: true })
    await act({ type: 'click', id: idOf('done') })
    // The keyboard goes to a field that this press has made.
    await act({ type: 'click', id: idOf('search') })
    await vi.waitFor(() => {
      const focused = seen.events.findLast(
        ({ event: { data } }) => data?.['source'] === 2 && data['type'] === 5,
      )
      expect(focused?.event.data?.['id']).toBeGreaterThan(idOf('list'))
    }, soon)
    // Half a word told by the page would take its end from who is still writing.
    expect(told('free')).not.toContain('"text":"sh')
    await act({ type: 'scroll', id: idOf('list'), x: 0, y: 120 })
    const state = `['day', 'degree', 'agreed', 'done', 'list'].map((id) => {
    const { value, checked, textContent, scrollTop } = document.querySelector('#' + id)
    return { day: value, degree: value, agreed: checked, done: textContent, list: scrollTop }[id] })`
    expect(await inPage(state)).toEqual(['2027-07-01', '硕士', true, '已按', 120])

    await vi.waitFor(() => {
      expect(frame('canvas')).toMatchObject({ kind: 'canvas', content: { width: 200, height: 80 } })
      expect(frame('frame')?.image).toMatch(/^\/9j\//)
    }, soon)
    const { id: frameId, frameToken: pixelToken, image } = frame('frame')!
    const drag = { type: 'pointer', gestureId: crypto.randomUUID(), pixelToken } as const
    await act({ ...drag, phase: 'down', id: frameId, x: 8, y: 28 })
    await act({
      ...drag,
      phase: 'move',
      points: [
        { x: 100, y: 28, t: 20 },
        { x: 200, y: 28, t: 60 },
      ],
    })
    await act({ ...drag, phase: 'up', x: 200, y: 28, t: 80 })
    await vi.waitFor(() => expect(frame('frame')?.image).not.toBe(image), soon)
  },
)
