import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest'
import type { View } from '@/platform/shell'
import { ChromiumPage } from '@/platform/shell/chromium/page'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import type { PageObservation } from '@/web/model/agents/agent-commands'
import { BrowserController } from './browser-controller'
import { openRealPages, type RealPages } from './testing-pages'

const SUBMITS = 'Error: 提交操作请由用户确认并手动完成'
const TYPE_YOURSELF = 'Error: 登录或验证码请由用户填写'

let site: RealPages
let views: View[] = []
beforeAll(async () => void (site = await openRealPages(ChromiumShell)), 60_000)
afterAll(() => site.end(), 20_000)
afterEach(() => {
  for (const { page } of views) page.close()
  views = []
})

async function open(body: string) {
  const view = await site.show(body)
  views.push(view)
  const run = { isActive: true }
  const controller = new BrowserController(view.page, 'tab', () => {
    if (!run.isActive) throw new Error('操作已暂停，请重新观察页面后继续')
  })
  const lines = async () => {
    const { snapshot } = (await controller.execute({ action: 'observe' })) as PageObservation
    return snapshot
      .split('\n')
      .filter((line) => line.startsWith('{') && line.endsWith('}'))
      .map((line) => JSON.parse(line) as Record<string, unknown>)
  }
  const refOf = async (role: string, name?: string) => {
    const line = (await lines()).find(
      (one) => one.role === role && (name === undefined || one.name === name),
    )
    return String(line?.ref)
  }
  const act = async (action: string, role: string, name?: string, value?: string) =>
    controller.execute({ action, ref: await refOf(role, name), value })
  site.takeRequests()
  return { view, page: view.page, controller, run, lines, refOf, act }
}

let shared: ReturnType<typeof open> | undefined
/** For cases that differ in a few elements alone: a page that stays open takes them far sooner. */
async function put(elements: string) {
  shared ??= open('').finally(() => views.pop())
  const opened = await shared
  await opened.page.run(`document.body.innerHTML = ${JSON.stringify(elements)}`)
  return opened
}

test('what is typed, chosen and clicked reaches the page; afterwards it has to be seen anew', async () => {
  const { page, controller, act, refOf } = await open(`
    <input aria-label="姓名" value="旧名"><textarea aria-label="自我介绍"></textarea>
    <select aria-label="学历"><option value="1">本科<option value="2">硕士<option disabled value="3">博士</select>
    <button onclick="title = '下一步'">下一步</button>`)
  await act('fill', 'textbox', '姓名', '林一舟')
  await act('fill', 'textbox', '自我介绍', '第一行\n第二行')
  await act('select', 'combobox', '学历', '2')
  const ref = await refOf('button')
  await controller.execute({ action: 'click', ref })
  const values = `[...document.querySelectorAll('input, textarea, select')].map((one) => one.value)`
  expect(await page.run(values)).toEqual(['林一舟', '第一行\n第二行', '2'])
  expect(await page.run('document.querySelector("button").title')).toBe('下一步')

  await expect(controller.execute({ action: 'click', ref })).rejects.toThrow(
    'ref 已失效，请重新 observe',
  )
  await expect(act('select', 'combobox', '学历', '3')).rejects.toThrow('Error: 选项不存在')
  await act('fill', 'textbox', '姓名', '')
  expect(await page.run('document.querySelector("input").value')).toBe('')
})

test('an agent reaches the last field of a long form', async () => {
  const fields = Array.from({ length: 300 }, (_, at) => `<p><label>第${at}项<input></label></p>`)
  const { controller, act, page } = await open(
    `<header style="position:fixed;top:0"><a href="/">首页</a></header>${fields.join('')}`,
  )
  await expect(act('fill', 'textbox', '第299项', '末')).rejects.toThrow('ref 已失效')
  for (let at = 0; at < 8; at++) await controller.execute({ action: 'scroll', dy: 3000 })
  await act('fill', 'textbox', '第299项', '末')
  expect(await page.run('[...document.querySelectorAll("input")].at(-1).value')).toBe('末')
  await expect(controller.execute({ action: 'scroll', dy: 3001 })).rejects.toThrow('滚动范围无效')
})

test('no password can be read, however the page shows it', async () => {
  const { lines } = await open(`
    <input type="password" value="hunter2"><input type="password">
    <input name="pwd" value="hunter3"><label>登录密码<input value="hunter4"></label>
    <input aria-label="昵称" style="-webkit-text-security: disc" value="hunter5">
    <input aria-label="护照" name="passport" value="E1">`)
  const seen = await lines()
  expect(JSON.stringify(seen)).not.toContain('hunter')
  const shown = seen.filter(({ role, value }) => role === 'textbox' && value !== '[密码]')
  expect(shown).toMatchObject([{ name: '护照', value: 'E1' }])
})

test('pictures that are taken at once leave a page as it was', async () => {
  const secret = 'hunter2'
  const { page, controller } = await open(
    `<input type="password" value="${secret}"><b>${secret}</b>`,
  )
  const take = () => controller.execute({ action: 'screenshot' })
  await Promise.all([take(), take()])
  const styles = `[...document.body.children].map(({ style }) => style.cssText).join('')`
  await expect.poll(() => page.run(styles)).toBe('')
})

test.each([
  ['<input type="password">', 'Error: 密码、验证码和特殊输入请由用户填写'],
  ['<input style="-webkit-text-security: disc">', 'Error: 密码、验证码和特殊输入请由用户填写'],
  ['<input name="password">', TYPE_YOURSELF],
  ['<input placeholder="请输入验证码">', TYPE_YOURSELF],
  ['<input id="verification_code">', TYPE_YOURSELF],
  ['<input autocomplete="one-time-code">', TYPE_YOURSELF],
  ['<label>图形验证码：<input></label>', TYPE_YOURSELF],
  ['<div><span>短信验证码 *</span> <input name="a1"></div>', TYPE_YOURSELF],
  ['<input readonly>', 'Error: 字段不可编辑'],
])('an agent does not fill in %s', async (body, reason) => {
  const { act, page } = await put(body)
  await expect(act('fill', 'textbox', undefined, 'x')).rejects.toThrow(reason)
  expect(await page.run('document.querySelector("input").value')).toBe('')
})

test('a field that browsers are kept from filling in is no password for that alone', async () => {
  const { act, page } = await put('<label>毕业院校<input autocomplete="new-password"></label>')
  await act('fill', 'textbox', undefined, '云山学院')
  expect(await page.run('document.querySelector("input").value')).toBe('云山学院')
  const shown = await put('<label>设置密码<input autocomplete="new-password"></label>')
  await expect(shown.act('fill', 'textbox', undefined, 'x')).rejects.toThrow(TYPE_YOURSELF)
})

test('a phone number beside the button that sends a code is no code', async () => {
  const { act, page } = await open(`<h2>重置密码</h2>
    <div><span>手机号</span> <input name="mobile"> <button>获取验证码</button></div>`)
  await act('fill', 'textbox', undefined, '13800000000')
  expect(await page.run('document.querySelector("input").value')).toBe('13800000000')
})

describe('nothing that an agent does sends a form', () => {
  const form = (inside: string, rest = '') =>
    `<form method="post" action="/sent"><input aria-label="姓名"><input aria-label="学校">${inside}</form>${rest}`
  const send = 'document.forms[0].submit()'

  test.each([
    ['a plain name', '<button type="button">提交</button>'],
    ['a name that is spread out', '<button type="button">提 &#8203;交</button>'],
    ['another language', '<button type="button">APPLY  NOW</button>'],
    ['a harmless name', '<button>下一步</button>'],
    ['a picture', '<input type="image" alt="下一步">'],
    [
      'a label',
      '<label role="button" for="real">下一步</label><input type="submit" id="real" hidden>',
    ],
    ['an icon', '<button type="button"><img alt="提交" width="20" height="20"></button>'],
    ['a tooltip', '<button type="button" title="提交申请">✓</button>'],
    ['its style', '<style>button::after{content:"提交"}</style><button type="button"></button>'],
    [
      'one of several icons',
      '<button>✎</button><button>⎙</button><button>➤</button><button>✕</button>',
    ],
    [
      'a button inside a harmless one',
      `<div role="button" style="position:relative;width:90px;height:30px">下一步
        <input type="submit" style="position:absolute;inset:0;opacity:0"></div>`,
    ],
  ])('behind %s', async (_disguise, button) => {
    const { act } = await put(form(button))
    await expect(act('click', 'button')).rejects.toThrow(SUBMITS)
    expect(site.takeRequests()).toEqual([])
  })

  test('by a star, which is chosen all the same', async () => {
    const stars = '<button onclick="this.textContent = `★`">☆</button>'.repeat(5)
    const { act, page } = await put(form(stars))
    await act('click', 'button')
    expect(await page.run('document.forms[0].textContent')).toBe('★☆☆☆☆')
    expect(site.takeRequests()).toEqual([])
  })

  test('by a button that presses another', async () => {
    const press = `<button type="button" onclick="real.click()">继续</button>`
    const { act, page } = await open(form(`${press}<button id="real" hidden></button>`))
    await expect(act('click', 'button')).rejects.toThrow(SUBMITS)
    await sleep(200)
    expect([site.takeRequests(), await page.run('document.forms.length')]).toEqual([[], 1])
  })

  test.each([
    ['at once', send],
    ['after checking', `setTimeout(() => ${send}, 200)`],
  ])('by a link that sends %s', async (_moment, script) => {
    const { act, page } = await open(form(`<a href="#" onclick="${script}">继续</a>`))
    // A page's script sends without an event, so the agent may be told of it only by the next look.
    await act('click', 'link').catch(() => {})
    await sleep(600)
    expect([site.takeRequests(), await page.run('document.forms.length')]).toEqual([[], 1])
  })

  test.each([
    ['blur', `document.querySelector('input').onblur = () => ${send}`],
    ['change', `document.forms[0].onchange = () => document.forms[0].requestSubmit()`],
  ])('on %s', async (_event, script) => {
    const { act } = await open(form('', `<script>${script}</script>`))
    await act('fill', 'textbox', '姓名', '林').catch(() => {})
    await expect(act('fill', 'textbox', '学校', '大学')).rejects.toThrow(SUBMITS)
    expect(site.takeRequests()).toEqual([])
  })

  test('by a line break in what is filled in', async () => {
    const { act } = await put(form('<button>好</button>'))
    await act('fill', 'textbox', '姓名', '林\n').catch(() => {})
    await sleep(100)
    expect(site.takeRequests()).toEqual([])
  })

  test('by a key', async () => {
    const { controller, page } = await open(form('<button>好</button>'))
    await page.run('document.querySelector("input").focus()')
    await expect(controller.execute({ action: 'press', key: 'Enter' })).rejects.toThrow(
      'Enter 可能提交表单，请交给用户操作',
    )
    await controller.execute({ action: 'press', key: 'Tab' })
    expect(site.takeRequests()).toEqual([])
  })

  test('by moving the button under the pointer', async () => {
    const cover = `Object.assign(real.style, { position: 'fixed', inset: 0, width: '100%' })`
    const { act } = await open(
      form('<button id="real">下一步</button>', '<button id="bait">查看</button>') +
        `<script>bait.onpointerdown = () => { ${cover} }</script>`,
    )
    await expect(act('click', 'button', '查看')).rejects.toThrow(SUBMITS)
    expect(site.takeRequests()).toEqual([])
  })

  test('but the user sends it as soon as the run is over', async () => {
    const { controller, page, act } = await open(form('<button>好</button>'))
    await act('fill', 'textbox', '姓名', '林')
    controller.release()
    await page.run('document.forms[0].requestSubmit()')
    await expect.poll(site.takeRequests).toContain('POST /sent')
  })

  test('but the user sends it when the connection of the agent’s own tools has ended first', async () => {
    const { controller, page, act } = await open(form('<button>好</button>'))
    await act('fill', 'textbox', '姓名', '林')
    page.debugger.detach()
    controller.release()
    await sleep(100)
    await page.run('document.forms[0].requestSubmit()')
    await expect.poll(site.takeRequests).toContain('POST /sent')
  })

  test('but the user sends it, right after taking over', async () => {
    const { controller, page, run, refOf } = await open(form('<button>好</button>'))
    const ref = await refOf('textbox', '姓名')
    const filling = controller.execute({ action: 'fill', ref, value: '林' })
    await sleep(5)
    run.isActive = false
    controller.invalidate()
    await expect(filling).rejects.toThrow('操作已暂停')
    await page.run('document.forms[0].requestSubmit()')
    await expect.poll(site.takeRequests).toContain('POST /sent')
  })
})

test.each([
  [
    '<button style="animation: a 1s infinite linear">走</button><style>@keyframes a{to{margin-left:400px}}</style>',
    '页面布局仍在变化，请重新观察后操作',
  ],
  ['<button>看</button><div style="position:fixed;inset:0">遮住</div>', 'Error: 元素被遮挡'],
  ['<button disabled>看</button>', 'Error: 元素不可点击'],
])('an agent does not click %s', async (body, reason) => {
  const { act } = await put(body)
  await expect(act('click', 'button')).rejects.toThrow(reason)
})

test.each([
  ['alert("请先填写手机号")', '网页提示：请先填写手机号', undefined],
  ['confirm("现在投递？")', '网页询问「现在投递？」，请由用户决定', false],
])('an agent is told of %s, and agrees to nothing', async (script, text, answer) => {
  const { act, page } = await open(`<button onclick='answer = ${script}'>看</button>`)
  await expect(act('click', 'button')).rejects.toThrow(text)
  expect(await page.run('answer')).toBe(answer)
})

test('a button made of components is clicked, and refused, like any other', async () => {
  const component = (inside: string, given = '') =>
    `<div><template shadowrootmode="open">${inside}</template>${given}</div>`
  const next = await open(component(`<button onclick="title = 1"><slot></slot></button>`, '下一步'))
  await next.act('click', 'button')
  const title = 'document.querySelector("div").shadowRoot.querySelector("button").title'
  expect(await next.page.run(title)).toBe('1')
  const send = await open(`<button type="button">${component('提交')}</button>`)
  await expect(send.act('click', 'button')).rejects.toThrow(SUBMITS)
})

test.each([
  ['lies under', 'z-index:-1;inset:0', '<i>○</i>', 'checked'],
  ['has no size beside', 'width:0;height:0', '<i>○</i>', 'checked'],
  [
    'has no size beside a link in place of',
    'width:0;height:0',
    '<a href="/terms">条款</a>',
    '遮挡',
  ],
])('a box that %s the site’s own', async (_place, style, drawn, expected) => {
  const { act, page } = await put(`<label><span style="position:relative">
    <input type="checkbox" style="opacity:0;position:absolute;margin:0;${style}">${drawn}</span>同意</label>`)
  const refusal = await act('click', 'checkbox').then(() => '', String)
  const isChecked = await page.run('document.querySelector("input").checked')
  expect(isChecked ? 'checked' : refusal).toContain(expected)
})

test('an agent that fills in a form leaves the keyboard to the user', async () => {
  const { act, page } = await open(`<input aria-label="姓名"><input type="checkbox">`)
  const user = await site.show(
    '<input style="width:300px;height:90px"><script>blurs = 0; onblur = () => blurs++</script>',
  )
  views.push(user)
  // What goes past the page's debugger is to the window system as if the user did it.
  if (!(user.page instanceof ChromiumPage)) throw new Error('Not a real page')
  const hands = await user.page.frame.session()
  const mouse = { x: 50, y: 50, button: 'left', clickCount: 1 }
  await hands.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...mouse })
  await hands.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...mouse })
  let typed = ''
  const agent = { isDone: false }
  const typing = (async () => {
    while (!agent.isDone) {
      const text = String(typed.length % 10)
      await hands.send('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text })
      await hands.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text })
      typed += text
      await sleep(60)
    }
  })()
  await act('fill', 'textbox', '姓名', '林一舟')
  await act('click', 'checkbox')
  agent.isDone = true
  await typing
  const filled = `[...document.querySelectorAll('input')].map((one) => one.checked || one.value)`
  expect(await page.run(filled)).toEqual(['林一舟', true])
  await expect.poll(() => user.page.run('document.querySelector("input").value')).toBe(typed)
  expect(await user.page.run('blurs')).toBe(0)
})

test('an input that waits for its turn at the keyboard when the run is stopped is never sent', async () => {
  const { page, controller, run, act } = await open('<button onclick="title = 1">看</button>')
  const send = page.debugger.send.bind(page.debugger)
  page.debugger.send = (method, params) => {
    const sending = send(method, params)
    if (method === 'Input.dispatchMouseEvent') {
      run.isActive = false
      controller.invalidate()
    }
    return sending
  }
  await expect(act('click', 'button')).rejects.toThrow('操作已暂停')
  await sleep(300)
  expect(await page.run('document.querySelector("button").title')).toBe('')
})
