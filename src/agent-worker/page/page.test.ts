import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { openTestPage, type TestPage } from '@/src/agent-worker/testing-page'
import { openTestHands } from './testing-hands'

const DRAW = `document.querySelector('main').innerHTML = '<label>姓名<input /></label>'`

test('a form is seen that a late script draws under the links of its page', async () => {
  const site = createServer((request, response) => {
    const isScript = request.url === '/form.js'
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html; charset=utf-8')
    const page = `<a href="/">首页</a><main></main><script type="module" src="/form.js"></script>`
    if (isScript) setTimeout(() => response.end(DRAW), 1500)
    else response.end(request.url === '/form' ? page : '<a href="/form">申请</a>')
  }).listen(0, '127.0.0.1')
  await once(site, 'listening')
  const browser = await openTestPage()
  const hands = openTestHands({ findEndpoint: async () => browser.endpoint })
  try {
    await browser.open(`http://127.0.0.1:${(site.address() as AddressInfo).port}/`)
    await hands.take([['申请', '']])
    expect(await hands.page.observe()).toContain('textbox "姓名"')
  } finally {
    hands.end()
    await browser.end()
    site.close()
  }
}, 60_000)

describe('what is seen of small pages', () => {
  let browser: TestPage
  let hands: ReturnType<typeof openTestHands>
  beforeAll(async () => {
    browser = await openTestPage()
    hands = openTestHands({ findEndpoint: async () => browser.endpoint })
  }, 60_000)
  afterAll(async () => {
    hands.end()
    await browser.end()
  })

  /** All that is said of its controls, without their numbers. */
  async function seen(html: string): Promise<string[]> {
    await browser.show(html)
    const lines = (await hands.page.observe()).split('\n')
    return lines.filter((line) => line.startsWith('[')).map((line) => line.replace(/^\S+ /, ''))
  }

  const over = 'position:absolute;left:120px;top:4px'
  const frame = 'position:relative;display:inline-block;border:1px solid'
  const plain = 'border:0;width:200px'

  test.each<[string, string, string[]]>([
    [
      'hints, units and counts over empty fields',
      `<p>简介 <span style="${frame}"><textarea style="${plain}"></textarea><i style="${over}">（50-300字）</i></span></p>
      <p>昵称 <span style="${frame}"><input style="${plain}"><i style="${over}">0/20</i></span></p>
      <p>月薪 <span style="${frame}"><input style="${plain}"><i style="${over}">元/月</i></span></p>`,
      ['textbox "简介"', 'textbox "昵称"', 'textbox "月薪"'],
    ],
    [
      'fields that only a heading is above',
      '<h3>手机号登录</h3><p><input placeholder=请输入手机号></p><p><input placeholder=请输入姓名></p>',
      ['textbox "手机号登录 请输入手机号"', 'textbox "手机号登录 请输入姓名"'],
    ],
  ])('%s', async (_, html, lines) => {
    expect(await seen(html)).toEqual(lines)
  })

  test('a field that the page empties or refuses afterwards is told as a failure', async () => {
    const check = `this.nextElementSibling.textContent = /^1\\d{10}$/.test(this.value) ? '' : '手机号格式不正确'`
    await browser.show(`
      <p>城市 <input id=city> <i style="color:red">必填</i></p>
      <p>省份 <input onchange="city.value = ''"></p>
      <p>手机 <input onblur="${check}"><i style="color:#f56c6c"></i></p>
      <p>邮箱 <input type=email></p>
      <style>:checked + i { color: #d00 }</style>
      <p>党员 <input type=radio name=party><i>是</i> <input type=radio name=party><i>否的</i></p>
      <p>邮编 <input></p>`)
    const fill = async (city: string, province: string, phone: string, mail: string) => {
      const [turn] = await hands.take([
        ['城市', city],
        ['省份', province],
        ['手机', phone],
        ['邮箱', mail],
        ['邮编', '310000'],
        ['否的', '是'],
      ])
      const told = turn!.text.split('\n\n')[0]!.split('\n')
      return told.map((line) => line.replace(/^\d+\. 填写/, ''))
    }
    expect(await fill('江州', '江南省', '138', 'lin@')).toEqual([
      '「城市」：失败，填好后又被网页清空了',
      '「省份」：完成',
      '「手机」：失败，网页不接受填入的内容，提示：手机号格式不正确',
      expect.stringMatching(/^「邮箱」：失败，网页不接受/),
      '「邮编」：完成',
      '「否的」：完成',
    ])
    const again = await fill('江州', '江南省', '139', 'lin@example.cn')
    expect(again.filter((line) => line.includes('失败'))).toEqual([
      '「手机」：失败，网页不接受填入的内容，提示：手机号格式不正确',
    ])
    const right = await fill('江州', '江南省', '13800138000', 'lin@example.cn')
    expect(right.join()).not.toContain('失败')
  })

  test('all options of a long list are told when they are asked for', async () => {
    const options = Array.from({ length: 300 }, (_, at) => `<option>专业${at}号</option>`)
    await browser.show(`<label>专业 <select>${options.join('')}</select></label>`)
    const [turn] = await hands.take([['专业', '?']])
    expect(turn!.text).toContain('、专业299号\n')
  })
})
