import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import type {
  BridgeCall,
  Cookie,
  DownloadItem,
  NewWindowRequest,
  SchemeRequest,
  View,
} from '@/platform/shell/port'
import { ChromiumShell } from './shell'
import type { ChromiumView } from './view'
import type { ChromiumWindow } from './window'

// Starting a browser takes a busy computer half a minute.
vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 })
const patient = { timeout: 30_000 }

// One browser for all cases: what is tested is how views live side by side in it.
const dataDir = mkdtempSync(join(tmpdir(), 'shell-test-'))
const bridge = {
  name: 'desk',
  origin: 'vandu://workbench',
  calls: ['echo', 'fail'],
  listeners: ['onState'],
  values: { version: '1.2.3' },
}
const requests: string[] = []
const SHIFT = 8
let shell: ChromiumShell
let window: ChromiumWindow
let site: Server
let base: string

async function startShell(): Promise<void> {
  shell = new ChromiumShell({
    name: 'test',
    version: '0',
    packaged: false,
    resourcesDir: dataDir,
    headless: true,
    onFailure: (error) => console.error(error),
  })
  shell.app.setBrowserDataDir(dataDir)
  shell.app.registerPrivilegedScheme('vandu')
  await shell.begin()
  window = shell.createWindow({ title: 'test', width: 1000, height: 700 })
}

/** What nobody looks at any more is still painted with the window. */
const opened = new Set<ChromiumView>()
afterEach(() => {
  for (const { page } of opened) if (!page.destroyed) page.close()
  opened.clear()
})

async function open(partition: string, url: string, isVisible = true): Promise<ChromiumView> {
  const view = shell.createView({ partition, bridge })
  view.bounds = { x: 0, y: 0, width: 800, height: 600 }
  view.visible = isVisible
  window.addView(view)
  if (partition !== 'workbench') opened.add(view)
  await view.page.load(url)
  return view
}

/** As a task's page is, which has no part in the client. */
async function openSite(): Promise<ChromiumView> {
  const view = shell.createView({ partition: 'guest' })
  view.bounds = { x: 0, y: 0, width: 800, height: 600 }
  opened.add(view)
  window.addView(view)
  await view.page.load(base)
  return view
}

beforeAll(async () => {
  site = createServer((request, response) => {
    requests.push(`${request.method} ${request.url}`)
    if (request.url === '/file') {
      response
        .writeHead(200, {
          'content-disposition': 'attachment; filename="a.txt"',
          'content-length': 5,
        })
        .end('hello')
      return
    }
    response.setHeader('content-type', 'text/html; charset=utf-8')
    if (request.url === '/framed') {
      const other = base.replace('127.0.0.1', 'localhost')
      response.end(`<iframe src="${other}cover" style="width: 400px; height: 300px">`)
      return
    }
    if (request.url === '/cover') {
      response.end('<a href="/popup" target="_blank" style="position: fixed; inset: 0">popup</a>')
      return
    }
    response.end(`<!doctype html><title>site</title><input id="field">
      <a id="blank" href="/popup" target="_blank" rel="noopener">popup</a>
      <form id="form" method="post" target="_blank" action="/popup"></form>
      <a id="file" href="/file">file</a><a id="next" href="/next">next</a>`)
  })
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve))
  base = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`
  await startShell()
})

afterAll(async () => {
  await shell.end()
  site.close()
  // A browser's last processes still write for a moment.
  await vi.waitFor(() => rmSync(dataDir, { recursive: true, force: true }))
})

describe('pages of the own scheme', () => {
  const seen: SchemeRequest[] = []
  let view: View
  let sendNext = () => {}

  function threeEvents(): ReadableStream<Uint8Array> {
    let sent = 0
    const start = (controller: ReadableStreamDefaultController<Uint8Array>) => {
      sendNext = () => {
        if (sent === 3) controller.close()
        else controller.enqueue(new TextEncoder().encode(`data: ${++sent}`))
      }
      sendNext()
    }
    return new ReadableStream({ start })
  }

  beforeAll(async () => {
    shell.partition('workbench').handleScheme('vandu', async (request) => {
      seen.push(request)
      const html = { headers: { 'content-type': 'text/html' } }
      if (request.url.endsWith('/events')) return new Response(threeEvents())
      if (request.url.endsWith('/next')) return new Response(String(sendNext()))
      return new Response(
        `<script>had = typeof desk</script><iframe src="/frame"></iframe><iframe src="${base}"></iframe>`,
        html,
      )
    })
    view = await open('workbench', 'vandu://workbench/jobs')
  })

  test('have their bridge before the first script, and no frame has it', async () => {
    expect(view.page.url).toBe('vandu://workbench/jobs')
    expect(await view.page.run('[had, frames[0].had, desk.version]')).toEqual([
      'object',
      'undefined',
      '1.2.3',
    ])
  })

  test('call the client and hear from it', async () => {
    shell.answerCalls('desk', ({ method, args, frameUrl }: BridgeCall) => {
      if (method === 'fail') throw new Error('任务不存在')
      return { args, frameUrl }
    })
    expect(await view.page.run('desk.echo("简历", { a: [1] })')).toEqual({
      args: ['简历', { a: [1] }],
      frameUrl: 'vandu://workbench/jobs',
    })
    expect(await view.page.run('desk.fail().catch((error) => error.message)')).toBe(
      "Error invoking remote method 'desk.fail': Error: 任务不存在",
    )
    await view.page.run('heard = []; stop = desk.onState((state) => heard.push(state)); 0')
    // A title may be cut within a sign that takes two characters.
    const state = { title: '岗位\ud83d', text: '"\u2028\\' }
    view.page.push('onState', state)
    await expect
      .poll(() => view.page.run('JSON.stringify(heard)'), patient)
      .toBe(`[${JSON.stringify(state)}]`)
    await view.page.run('stop()')
    view.page.push('onState', 2)
    await view.page.run('desk.echo()')
    expect(await view.page.run('heard.length')).toBe(1)
  })

  test('hear each state whole, also after the page was loaded anew', async () => {
    // The second state differs within a sign that takes two characters.
    const states = ['很长的对话😀', '很长的对话😁好', '很长']
    const hear = async () => {
      await view.page.run('heard = []; desk.onState((state) => heard.push(state)); 0')
      for (const state of states) view.page.push('onState', state)
      await expect.poll(() => view.page.run('heard'), patient).toEqual(states)
    }
    await hear()
    await view.page.load('vandu://workbench/jobs?again')
    await hear()
  })

  test('get a stream event by event, and the handler learns who asks', async () => {
    // Each is sent only when the page has read the one before.
    const events = await view.page.run(`(async () => {
      const reader = (await fetch('/events', { method: 'POST', body: '数据' })).body.getReader()
      const events = []
      for (;;) {
        const { done, value } = await reader.read()
        if (done) return events
        events.push(new TextDecoder().decode(value))
        await fetch('/next')
      }
    })()`)
    expect(events).toEqual(['data: 1', 'data: 2', 'data: 3'])
    const request = seen.find(({ url }) => url === 'vandu://workbench/events')
    expect(request).toMatchObject({ method: 'POST', initiator: 'vandu://workbench' })
  })

  test('are out of reach for other partitions', async () => {
    const other = await open('guest', base)
    expect(await other.page.run('typeof desk')).toBe('undefined')
    const before = seen.length
    await expect(other.page.load('https://workbench.vandu.localhost/jobs')).rejects.toThrow('ERR_')
    expect(seen).toHaveLength(before)
  })
})

test('partitions share nothing; a restart keeps what sites kept, except in a cleared one', async () => {
  const url = base
  await open('one', url)
  await open('two', url)
  const cookies = { one: shell.partition('one').cookies, two: shell.partition('two').cookies }
  const changed = vi.fn<(cookie: Cookie, removed: boolean) => void>()
  cookies.one.on('changed', changed)
  const inAnHour = Math.round(Date.now() / 1000) + 3600
  await cookies.one.set({
    url,
    name: 'login',
    value: 'yes',
    httpOnly: true,
    expirationDate: inAnHour,
  })
  expect(await cookies.two.list({ url })).toEqual([])
  await cookies.one.flush()
  const known = { name: 'login', domain: '127.0.0.1', hostOnly: true, expirationDate: inAnHour }
  expect(changed).toHaveBeenCalledWith(expect.objectContaining(known), false)

  const keep = `document.cookie = 'login=secret-7; max-age=999'; localStorage.login = 'secret-7'`
  const read = `[document.cookie, localStorage.login ?? '']`
  const [cleared, other] = [await open('cleared', base), await open('other', base)]
  for (const { page } of [cleared, other]) await page.run(keep)
  // As when an account's last page is closed already.
  cleared.page.close()
  await shell.partition('cleared').clear()
  const again = await open('cleared', base)
  expect(await again.page.run(read)).toEqual(['', ''])
  expect(await other.page.run(read)).toEqual(['login=secret-7', 'secret-7'])
  for (const { page } of [again, other]) page.close()

  // A browser that deletes something still has it in its files.
  const kept = () => {
    const files = readdirSync(dataDir, { recursive: true, encoding: 'utf8' })
      // Once opened again, a store moves what it has from its log into a table.
      .filter((path) => /Local Storage.*\.(log|ldb)$/.test(path))
      .filter((path) => readFileSync(join(dataDir, path)).includes('secret-7'))
    return [...new Set(files.map((path) => dirname(path)))]
  }
  await shell.partition('cleared').clear()
  await shell.end()
  await startShell()
  await expect.poll(kept, patient).toEqual([expect.any(String)])
  await open('one', url)
  expect(await shell.partition('one').cookies.list({ name: 'login' })).toMatchObject([known])
})

test('cookies are read through a page that is only on its way, or through one empty page', async () => {
  const framesOf = async (partition: string) => {
    const frames = `document.querySelectorAll('[partition="persist:${partition}"]').length`
    return evaluate((await window.opened).session, frames)
  }
  const list = () => shell.partition('coming').cookies.list()
  const views = [1, 2].map(() => shell.createView({ partition: 'coming' }))
  for (const view of views) window.addView(view)
  await Promise.all([list(), list()])
  expect(await framesOf('coming')).toBe(2)
  for (const view of views) view.page.close()
  await expect.poll(() => framesOf('coming'), patient).toBe(0)
  await Promise.all([list(), list()])
  expect(await framesOf('coming')).toBe(1)
})

test('new windows are reported and refused before any request leaves', async () => {
  const { page } = await open('guest', base)
  const asked: NewWindowRequest[] = []
  page.onNewWindow((request) => asked.push(request))
  await page.run(`document.getElementById('blank').click()`)
  await expect.poll(() => asked, patient).toHaveLength(1)
  await page.run(`document.getElementById('form').submit()`)
  await expect.poll(() => asked, patient).toHaveLength(2)
  expect(asked).toEqual([
    { url: `${base}popup`, hasPostBody: false },
    { url: `${base}popup`, hasPostBody: true },
  ])
  expect(requests.filter((request) => request.endsWith('/popup'))).toEqual([])
})

test('so are those that a frame of another site opens', async () => {
  const { page } = await open('guest', `${base}framed`)
  const asked: NewWindowRequest[] = []
  page.onNewWindow((request) => asked.push(request))
  const before = requests.length
  const user = await page.frame.session()
  // Clicks find their way into such a frame only once it has been painted.
  const clickInFrame = async () => {
    for (const type of ['mousePressed', 'mouseReleased']) {
      const event = { type, x: 100, y: 100, button: 'left', clickCount: 1 }
      await user.send('Input.dispatchMouseEvent', event)
    }
    return asked.length
  }
  await expect.poll(clickInFrame, { ...patient, interval: 300 }).toBeGreaterThan(0)
  expect(requests.slice(before).filter((request) => request.endsWith('/popup'))).toEqual([])
})

test('without a press of its user a page opens no windows', async () => {
  const { page } = await open('guest', base)
  const asked: string[] = []
  page.onNewWindow(({ url }) => asked.push(url))
  // The script itself stands for one press.
  await page.run(`setInterval(() => window.open('/popup'), 50)`)
  await expect.poll(() => asked, patient).toHaveLength(1)
  await sleep(500)
  expect(asked).toHaveLength(1)
})

describe('a window that a page opens', () => {
  async function openFrom(script: string) {
    const opener = await openSite()
    let view: ChromiumView | undefined
    opener.page.onNewWindow(({ url, window: given }) => {
      if (!given) return
      view = shell.createView({ partition: 'guest', window: given })
      view.page.on('closing', () => view?.page.close())
      opened.add(view)
      window.addView(view)
      // The test may be over before the page has come.
      view.page.load(url).catch(() => {})
    })
    // A script of the client's is a press to the host, and with a gesture to the page.
    await opener.page.run('0')
    await evaluate(await opener.page.frame.session(), script, { userGesture: true })
    await expect.poll(() => view?.page.url, patient).toMatch(/popup$/)
    return { opener: opener.page, page: view!.page }
  }

  test('stays tied to it, and can close itself', async () => {
    const { opener, page } = await openFrom(
      `heard = new Promise((resolve) => (onmessage = ({ data }) => resolve(data))); opened = open('/popup'); 0`,
    )
    await page.run(`opener.postMessage('done', '*'), close()`)
    expect(await opener.run('heard')).toBe('done')
    await expect.poll(() => page.destroyed, patient).toBe(true)
    expect(await opener.run('opened.closed')).toBe(true)
  })

  test.each([
    ['an address that comes later', `w = open(''); setTimeout(() => (w.location = '/popup')); 0`],
    ['a form', `document.getElementById('form').submit()`],
  ])('gets %s', async (_what, script) => {
    const before = requests.length
    await openFrom(script)
    const method = script.includes('form') ? 'POST' : 'GET'
    expect(requests.slice(before)).toContain(`${method} /popup`)
  })
})

describe('a question of a page', () => {
  const inHost = async (script: string) => evaluate((await window.opened).session, script)
  const press = (name: string) =>
    inHost(`(() => {
      const button = [...document.querySelectorAll('.of-page button')]
        .find(({ textContent }) => textContent === ${JSON.stringify(name)})
      button?.click()
      return !!button
    })()`)

  test('is answered by its user alone, however soon it follows another', async () => {
    const { page } = await open('guest', base)
    for (let round = 0; round < 8; round++) {
      const answer = page.run(`alert('first'), confirm('second')`)
      await expect.poll(() => press('确定'), patient).toBe(true)
      await expect.poll(() => press('确定'), patient).toBe(true)
      expect(await answer).toBe(true)
    }
  })

  test('covers that page only, and its user can have enough of them', async () => {
    const { page } = await open('guest', base)
    const asking = page.run(`alert('one'), alert('two'), alert('three'), 'done'`)
    await expect.poll(() => press('确定'), patient).toBe(true)
    const tick = `(() => {
      const box = document.querySelector('.of-page [type=checkbox]')
      box?.click()
      return !!box && !document.querySelector('.modal')
    })()`
    await expect.poll(() => inHost(tick), patient).toBe(true)
    await press('确定')
    expect(await asking).toBe('done')
  })

  const endless = `setTimeout(() => { for (;;) alert('again') })`
  test.each([
    ['elsewhere', endless, ({ page }: View) => page.load(`${base}next`)],
    ['anew', endless, ({ page }: View) => page.reload()],
    [
      'to another site',
      `setInterval(() => alert('again'), 20)`,
      ({ page }: View) => page.load(base.replace('127.0.0.1', 'localhost')),
    ],
  ])('never keeps its page from being led %s', async (_where, ask, lead) => {
    const view = await open('guest', base)
    await view.page.run(`mark = 1; ${ask}; 0`)
    await expect.poll(() => press('确定'), patient).toBe(true)
    await lead(view)
    // The browser answers questions that are forgotten, and must find their page.
    await (await window.opened).session.send('HeapProfiler.collectGarbage')
    await expect.poll(() => view.page.run('typeof mark'), patient).toBe('undefined')
  })

  test('that nobody sees is asked of nobody', async () => {
    const { page } = await open('guest', base, false)
    expect(await page.run(`alert('hidden'), confirm('hidden')`)).toBe(false)
  })
})

test('the client can keep a page from leaving', async () => {
  const { page } = await open('guest', base)
  const tried: string[] = []
  const remove = page.on('willNavigate', (navigation) => {
    tried.push(navigation.url)
    navigation.prevent()
  })
  await page.run(`document.getElementById('next').click()`)
  await expect.poll(() => tried, patient).toHaveLength(1)
  await page.run(`location.href = 'weixin://dl/chat'; 0`)
  await expect.poll(() => tried, patient).toEqual([`${base}next`, 'weixin://dl/chat'])
  expect(await page.run('location.href')).toBe(base)
  remove()
  await page.run(`document.getElementById('next').click()`)
  await expect.poll(() => [page.url, page.canGoBack], patient).toEqual([`${base}next`, true])
})

test('going back within a page lets nothing leave it afterwards', async () => {
  const { page } = await open('guest', base)
  const tried: string[] = []
  page.on('willNavigate', (navigation) => {
    tried.push(navigation.url)
    navigation.prevent()
  })
  await page.run(`history.pushState({}, '', '/step'); 0`)
  await expect.poll(() => page.canGoBack, patient).toBe(true)
  page.back()
  await expect.poll(() => page.url, patient).toBe(base)
  await page.run(`document.getElementById('next').click()`)
  await expect.poll(() => tried, patient).toEqual([`${base}next`])
})

test('a view that is larger than the window is pictured to its end', async () => {
  const view = await open('guest', base, false)
  view.bounds = { x: 0, y: 0, width: 800, height: 3000 }
  const style = 'margin: 0; height: 3000px; background: linear-gradient(red 2900px, blue 2900px)'
  await view.page.run(`document.body.style = '${style}'`)
  await expect.poll(() => view.page.run('innerHeight'), patient).toBe(3000)
  const picture = await view.page.capture()
  const cut = async (y: number) => {
    const png = await picture.crop({ x: 0, y, width: 20, height: 20 }).toPng()
    return Buffer.from(png).toString('base64')
  }
  const [top, middle, end] = [await cut(100), await cut(2000), await cut(2950)]
  expect([picture.size, top === middle, top === end]).toEqual([
    { width: 800, height: 3000 },
    true,
    false,
  ])
})

test('the editing menu works on the field that the user was in, also by mouse', async () => {
  const { page } = await open('guest', base)
  shell.menu.set([{ label: '编辑', items: [{ role: 'selectAll' }, { role: 'cut' }] }])
  const { session } = await window.opened
  /** False while there is no such button. */
  const press = async (name: string) => {
    const place = `[...document.querySelectorAll('#menu button, .popup button')]
      .find(({ textContent }) => textContent.startsWith('${name}'))?.getBoundingClientRect().toJSON()`
    const found = (await evaluate(session, place)) as { x: number; y: number } | undefined
    if (!found) return false
    const at = { x: found.x + 5, y: found.y + 5, button: 'left', clickCount: 1 }
    await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
    await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
    return true
  }
  // The browser drops clicks on what it has not drawn yet: the menu stays open then.
  const chooseOnce = async (name: string) =>
    (await press(name))
      ? evaluate(session, `!document.querySelector('.popup')`)
      : (await press('编辑')) && false
  const choose = (name: string) => expect.poll(() => chooseOnce(name), patient).toBe(true)
  await page.run(`field.value = 'written'; field.focus()`)
  // A frame that isn't in sight yet can't have the keyboard.
  const takeKeyboard = async () => {
    await page.frame.home?.host.call('keepKeyboard', page.frame.id)
    return page.frame.home?.host.call('focusedFrame')
  }
  await expect.poll(takeKeyboard, patient).toBe(page.frame.id)
  await choose('全选')
  await choose('剪切')
  await expect.poll(() => page.run('field.value'), patient).toBe('')
  shell.menu.set([])
})

test('an open menu stays open when one of its entries changes', async () => {
  const labels = ['新对话', '检查更新…', '退出']
  shell.menu.set([{ label: '文件', items: labels.map((label) => ({ id: label, label })) }])
  const { session } = await window.opened
  const read = (script: string) => () => evaluate(session, script)
  await expect.poll(read(`document.querySelector('#menu button')?.textContent`)).toBe('文件')
  await evaluate(
    session,
    `document.querySelector('#menu button').click(); document.querySelectorAll('.popup button')[2].focus()`,
  )
  shell.menu.item('检查更新…')!.label = '正在检查更新…'
  const texts = `[...document.querySelectorAll('.popup button')].map(({ textContent }) => textContent)`
  await expect.poll(read(texts), patient).toEqual(['新对话', '正在检查更新…', '退出'])
  expect(await evaluate(session, 'document.activeElement.textContent')).toBe('退出')
  shell.menu.set([])
})

test('keys lead into the menu bar, through it and back; own pages have a menu for editing alone', async () => {
  const labels = ['文件', '编辑', '窗口']
  shell.menu.set(labels.map((label) => ({ label, items: [{ label: `${label}一` }] })))
  const view = await open('guest', base)
  const { session } = await window.opened
  const page = await view.page.frame.session()
  const press = async (to: Session, key: string) => {
    for (const type of ['rawKeyDown', 'keyUp']) {
      await to.send('Input.dispatchKeyEvent', { type, key, code: key })
    }
  }
  const chosen = () =>
    evaluate(session, `document.activeElement.closest('.popup') && document.activeElement.value`)
  const focused = () => view.page.frame.home?.host.call('focusedFrame')
  await expect.poll(() => (view.page.focus(), focused()), patient).toBe(view.page.frame.id)
  await press(page, 'F10')
  await expect.poll(chosen, patient).toBe('0.0')
  await press(session, 'ArrowRight')
  await press(session, 'ArrowRight')
  await expect.poll(chosen, patient).toBe('2.0')
  await press(session, 'Escape')
  await expect.poll(focused, patient).toBe(view.page.frame.id)

  const entries = `[...document.querySelectorAll('.popup button:enabled')].map(({ value }) => value)`
  const ask = async (place: string) => {
    await view.page.run(`${place}.dispatchEvent(new MouseEvent('contextmenu',
      { bubbles: true, cancelable: true, composed: true }))`)
    return evaluate(session, entries)
  }
  expect(await ask('document.body')).toEqual([])
  await expect.poll(() => ask('field'), patient).toEqual(['undo', 'paste', 'selectAll'])
  shell.menu.set([])
})

test('a menu that is opened while an agent types keeps the keyboard', async () => {
  const { page } = await open('driven', base)
  shell.menu.set([{ label: '文件', items: [{ label: '新对话' }, { label: '退出' }] }])
  const { session } = await window.opened
  const { host } = page.frame.home!
  await host.call('borrowKeyboard', page.frame.id, true)
  const openMenu = `document.querySelector('#menu button')?.click()`
  const focused = `document.activeElement.closest('.popup') && document.activeElement.textContent`
  await expect.poll(() => evaluate(session, `${openMenu}; ${focused}`), patient).toBe('新对话')
  await host.call('returnKeyboard', page.frame.id)
  expect(await evaluate(session, focused)).toBe('新对话')
  shell.menu.set([])
})

test('a page that leaves while its picture is taken is pictured where it arrives', async () => {
  const { page } = await open('guest', base)
  await open('guest', base)
  // The browser never answers when it was asked at such a moment.
  for (const delay of [0, 10, 20, 30]) {
    const loading = page.load(`${base}next`)
    await sleep(delay)
    expect((await page.capture()).empty).toBe(false)
    await loading
  }
})

test('a page is seen as soon as it is shown, though its picture is still being taken', async () => {
  const view = await open('guest', base, false)
  const { session } = await window.opened
  const opacity = () =>
    evaluate(session, `getComputedStyle(shellHost.frames.get('${view.page.frame.id}')).opacity`)
  await view.page.frame.camera.lift()
  expect(await opacity()).not.toBe('1')
  view.visible = true
  await expect.poll(opacity, patient).toBe('1')
  view.page.frame.camera.lower()
})

test('nothing runs in a page that sleeps, until it is shown', async () => {
  const view = await open('guest', base, false)
  const { page } = view
  await page.run(`let turns = 0; setInterval(() => turns++, 20); field.value = 'written'; 0`)
  page.asleep = true
  const session = await page.frame.session()
  const turns = () => evaluate(session, 'turns')
  await expect
    .poll(async () => {
      const before = await turns()
      await sleep(200)
      return before === (await turns())
    }, patient)
    .toBe(true)
  view.visible = true
  const before = Number(await turns())
  await expect.poll(turns, patient).toBeGreaterThan(before + 3)
  expect(await page.run('field.value')).toBe('written')
})

test('a page is loaded anew by itself, also by an agent and after its process has ended', async () => {
  const { page } = await open('guest', base)
  const neighbour = await open('guest', base)
  await neighbour.page.run('mark = 1')
  page.debugger.attach()
  const reloads = [() => page.reload(), () => page.debugger.send('Page.reload')]
  for (const reload of reloads) {
    await page.run('mark = 1')
    await reload()
    await expect.poll(() => page.run('typeof mark'), patient).toBe('undefined')
  }
  const gone = vi.fn<() => void>()
  page.on('rendererGone', gone)
  page.debugger.send('Page.crash').catch(() => {})
  await expect.poll(() => gone.mock.calls, patient).toHaveLength(1)
  page.reload()
  await expect.poll(() => page.run('document.title').catch(() => ''), patient).toBe('site')
  expect([await neighbour.page.run('mark'), window.destroyed]).toEqual([1, false])
})

test('a page that wants to confirm is left only when the client says so', async () => {
  const view = await open('guest', base)
  await clickAsUser(view)
  await view.page.run(`mark = 1; onbeforeunload = (event) => event.preventDefault(); 0`)
  const answers = [false, true]
  view.page.onBeforeLeave(() => answers.shift()!)
  view.page.reload()
  await expect.poll(() => answers, patient).toHaveLength(1)
  expect(await view.page.run('mark')).toBe(1)
  view.page.reload()
  await expect.poll(() => view.page.run('typeof mark'), patient).toBe('undefined')
})

test('a form is sent once more only when the client says so', async () => {
  const { page } = await openSite()
  await page.run(`document.body.insertAdjacentHTML('beforeend',
    '<form id=sent method=post action=/sent></form>'); sent.submit()`)
  const sent = () => requests.filter((request) => request === 'POST /sent').length
  await expect.poll(() => page.url, patient).toBe(`${base}sent`)
  const answers = [false, true]
  const asked: boolean[] = []
  page.onBeforeLeave((sendsAgain) => {
    asked.push(sendsAgain)
    return answers.shift()!
  })
  page.reload()
  await expect.poll(() => asked, patient).toEqual([true])
  await page.run(`document.title = 'stays'`)
  expect(sent()).toBe(1)
  page.reload()
  await expect.poll(sent, patient).toBe(2)
})

test('a covered page goes on painting, and driving it leaves the keyboard with the user', async () => {
  const covered = await open('guest', base, false)
  const shown = await open('guest', base)
  const field = `document.getElementById('field')`
  await covered.page.run(`document.body.style.background = 'red'; ${field}.focus()`)
  const picture = await covered.page.capture()
  expect(picture.size).toEqual({ width: 800, height: 600 })
  expect((await picture.resize({ width: 80 }).toPng()).length).toBeGreaterThan(80)

  covered.page.debugger.attach()
  // What goes past the page's debugger is to the host as if the user did it.
  const user = await shown.page.frame.session()
  await clickAsUser(shown)
  for (const [at, text] of ['投', '递', '简', '历'].entries()) {
    await covered.page.debugger.send('Input.insertText', { text: String(at) })
    await click(covered, covered.page.debugger)
    await user.send('Input.insertText', { text })
  }
  expect(await covered.page.run(`${field}.value`)).toBe('0123')
  expect(await shown.page.run(`${field}.value`)).toBe('投递简历')
})

test('no key reaches a page that is hidden, however the user moves about', async () => {
  const { session } = await window.opened
  const hidden = await open('guest', base)
  const shown = await open('guest', base)
  await hidden.page.run(`heard = []; addEventListener('keydown', ({ key }) => heard.push(key))`)
  hidden.visible = false
  await clickAsUser(shown)
  for (let stops = 0; stops < 8; stops++) {
    for (const type of ['rawKeyDown', 'keyUp']) {
      const key = { key: 'Tab', code: 'Tab', windowsVirtualKeyCode: 9, modifiers: SHIFT }
      await session.send('Input.dispatchKeyEvent', { type, ...key })
    }
  }
  expect(await hidden.page.run('heard')).toEqual([])
})

test('a hidden page takes only the keys of its agent, not what the user types meanwhile', async () => {
  const { session } = await window.opened
  const hidden = await open('guest', base, false)
  const shown = await open('guest', base)
  await hidden.page.run(`heard = []; addEventListener('keydown', ({ key }) => heard.push(key))`)
  await clickAsUser(shown)
  hidden.page.debugger.attach()
  const press = (
    hand: { send(method: string, params?: object): Promise<unknown> },
    key: string,
    code: number,
  ) => hand.send('Input.dispatchKeyEvent', { type: 'keyDown', key, windowsVirtualKeyCode: code })
  for (let presses = 0; presses < 30; presses++) {
    const sent = press(hidden.page.debugger, 'ArrowDown', 40)
    await sleep(presses % 10)
    await Promise.all([sent, press(session, 'x', 88)])
  }
  expect(new Set((await hidden.page.run('heard')) as string[])).toEqual(new Set(['ArrowDown']))
})

test('a page that the user clicks into keeps the keyboard, however busy an agent is elsewhere', async () => {
  const { session, host } = await window.opened
  const press = async ({ bounds }: View) => {
    for (const type of ['mousePressed', 'mouseReleased']) {
      const event = { type, x: bounds.x + 200, y: 200, button: 'left', clickCount: 1 }
      await session.send('Input.dispatchMouseEvent', event)
    }
  }
  const hidden = await open('guest', base, false)
  const shown = [await open('guest', base), await open('guest', base)]
  for (const [at, view] of shown.entries()) {
    view.bounds = { x: at * 400, y: 0, width: 400, height: 300 }
  }
  for (const view of shown) {
    const isPressed = async () => {
      await press(view)
      return view.page.run('navigator.userActivation.hasBeenActive')
    }
    await expect.poll(isPressed, { ...patient, interval: 300 }).toBe(true)
  }
  hidden.page.debugger.attach()
  const end = new AbortController()
  const working = (async () => {
    while (!end.signal.aborted) {
      await click(hidden, hidden.page.debugger)
      const key = { type: 'keyDown', key: 'ArrowDown', windowsVirtualKeyCode: 40 }
      await hidden.page.debugger.send('Input.dispatchKeyEvent', key)
    }
  })()
  const focused = () => host.call('focusedFrame')
  for (let presses = 0; presses < 20; presses++) {
    const view = shown[presses % 2]!
    await press(view)
    await sleep(presses * 5)
    await expect.poll(focused, { interval: 5 }).toBe(view.page.frame.id)
  }
  end.abort()
  await working
})

test('what a page asks after a press is answered by keys, however late the press is heard of', async () => {
  const { session, host } = await window.opened
  const { page } = await openSite()
  const focused = () => host.call('focusedFrame')
  await expect.poll(() => (page.focus(), focused()), patient).toBe(page.frame.id)
  await page.run(`void setTimeout(() => (document.title = String(confirm('?'))))`)
  const isAsked = `Boolean(document.querySelector('[role=alertdialog]'))`
  await expect.poll(() => evaluate(session, isAsked), patient).toBe(true)
  await host.call('keepKeyboard', page.frame.id)
  const key = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' }
  await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key })
  await expect.poll(() => page.title, patient).toBe('true')
})

test('a page that comes in the place of another takes over its keyboard', async () => {
  const { host } = await window.opened
  const [, first, second] = [await open('guest', base), await open('guest', base), await openSite()]
  for (const view of [first, second]) view.bounds = { x: 400, y: 0, width: 400, height: 300 }
  second.visible = false
  const focused = () => host.call('focusedFrame')
  await expect.poll(() => (first.page.focus(), focused()), patient).toBe(first.page.frame.id)
  second.visible = true
  first.visible = false
  await expect.poll(focused, patient).toBe(second.page.frame.id)
})

test('a view moves to another window and back with what was filled in', async () => {
  const view = await open('guest', base)
  await view.page.run(`document.getElementById('field').value = '已填写'`)
  const other = shell.createWindow({ title: 'other', width: 600, height: 400 })
  window.removeView(view)
  other.addView(view)
  view.bounds = { x: 0, y: 0, width: 500, height: 300 }
  await expect.poll(() => view.page.run('[innerWidth, innerHeight]'), patient).toEqual([500, 300])
  const { session } = await other.opened
  const picture = `document.querySelector('canvas')?.width > 300`
  await expect.poll(() => evaluate(session, picture).catch(() => false), patient).toBe(true)
  await view.page.setZoomFactor(0.5)
  // Keys borrow the focus first, and clicks and wheels would overtake them.
  const acts = ['mousedown', 'mouseup', 'input', 'wheel']
  await view.page.run(`globalThis.seen = []
    for (const type of ${JSON.stringify(acts)}) addEventListener(type, () => seen.push(type), true)
    addEventListener('mousedown', ({ clientX, clientY }) => (globalThis.pressed = [clientX, clientY]))`)
  const act = `(() => {
    const keys = document.querySelector('.mirror textarea')
    const { left, top } = keys.parentNode.getBoundingClientRect()
    const at = { clientX: left + 45, clientY: top + 10, bubbles: true, deltaY: 9 }
    const mouse = (type) => keys.dispatchEvent(new MouseEvent(type, at))
    mouse('mousedown')
    mouse('mouseup')
    keys.value = '，再加'
    keys.dispatchEvent(new InputEvent('input'))
    keys.dispatchEvent(new WheelEvent('wheel', at))
  })()`
  await evaluate(session, act)
  await expect.poll(() => view.page.run('seen'), patient).toEqual(acts)
  expect(await view.page.run('pressed')).toEqual([90, 20])

  other.removeView(view)
  window.addView(view)
  other.destroy()
  expect(await view.page.run(`document.getElementById('field').value`)).toContain('已填写')
  expect(view.page.destroyed).toBe(false)
})

test('no key that was meant for a text answers a question that came by itself', async () => {
  const { session } = await window.opened
  const question = { message: '重启？', buttons: ['重启', '稍后'], cancelButton: 1 }
  const answer = shell.dialogs.ask(window, { ...question, defaultButton: null })
  const isAsking = () => evaluate(session, `document.querySelector('.dialog') !== null`)
  await expect.poll(isAsking, patient).toBe(true)
  const press = async (key: string, windowsVirtualKeyCode: number, text = '') => {
    for (const type of ['keyDown', 'keyUp']) {
      await session.send('Input.dispatchKeyEvent', { type, key, windowsVirtualKeyCode, text })
    }
  }
  await press(' ', 32, ' ')
  await press('Enter', 13, '\r')
  expect(await isAsking()).toBe(true)
  await press('Tab', 9)
  await press('Enter', 13, '\r')
  expect(await answer).toBe(1)
})

test('a window is never larger than the screen', async () => {
  const large = shell.createWindow({ title: 'large', width: 9000, height: 9000 })
  const { session } = await large.opened
  const fits = 'outerWidth > 1000 && outerWidth <= screen.width && outerHeight <= screen.height'
  await expect.poll(() => evaluate(session, fits), patient).toBe(true)
  large.destroy()
})

test('a file is written once its user has agreed, where they say', async () => {
  const target = join(dataDir, 'saved.txt')
  const { page } = await openSite()
  const answers = [null, target]
  const written: string[] = []
  const asked = vi.fn<(item: DownloadItem) => Promise<string | null>>(async () => {
    await sleep(300)
    written.push(...readdirSync(join(dataDir, 'downloads')))
    return answers.shift() ?? null
  })
  shell.partition('guest').onDownload(asked)
  const told: string[] = []
  page.on('download', ({ path, state }) => told.push(`${state} ${path}`))
  for (const left of [1, 0]) {
    await page.run(`document.getElementById('file').click()`)
    await expect.poll(() => answers.length, patient).toBe(left)
  }
  await expect.poll(() => readIfThere(target), patient).toBe('hello')
  await expect.poll(() => told, patient).toEqual([`running ${target}`, `saved ${target}`])
  const file = { page, url: `${base}file`, fileName: 'a.txt', size: 5 }
  expect([asked.mock.lastCall, written]).toEqual([[file], []])
})

test('a file that is offered out of sight is told as missed, not asked about', async () => {
  const view = await openSite()
  view.visible = false
  const ask = ({ page, fileName }: DownloadItem) =>
    shell.dialogs.saveFile(window, { title: '', fileName, page })
  shell.partition('guest').onDownload(ask)
  const told: string[] = []
  view.page.on('download', ({ path, state }) => told.push(`${state} ${path}`))
  await view.page.run(`document.getElementById('file').click()`)
  await expect.poll(() => told, patient).toEqual(['failed a.txt'])
})

/** Through the window, whose clicks find their way into a view only once it has been painted. */
async function clickAsUser(view: View): Promise<void> {
  const { session } = await window.opened
  const isClicked = async () => {
    await click(view, session)
    return view.page.run('navigator.userActivation.hasBeenActive')
  }
  await expect.poll(isClicked, { ...patient, interval: 300 }).toBe(true)
}

async function click(
  { page }: View,
  hand: { send(method: string, params?: object): Promise<unknown> },
): Promise<void> {
  const [x, y] = (await page.run(`(() => {
    const { right, y } = document.getElementById('field').getBoundingClientRect()
    return [right - 5, y + 5]
  })()`)) as [number, number]
  for (const type of ['mousePressed', 'mouseReleased']) {
    const event = { type, x, y, button: 'left', clickCount: 1 }
    await hand.send('Input.dispatchMouseEvent', event)
  }
}

function readIfThere(path: string): string | null {
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return null
  }
}
