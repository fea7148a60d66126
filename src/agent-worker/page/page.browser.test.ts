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
  const hand = 'cursor:pointer'
  const size = 'display:inline-block;width:14px;height:14px'
  const dot = `${size};border:1px solid`
  const five = (icon: string) => icon.repeat(5)
  const stars = (name: string) => [1, 2, 3, 4, 5].map((at) => `clickable "${name} ${at}/5"`)
  const svg = (style = '') => `<svg style="width:16px;height:16px;${style}"><circle r=5 /></svg>`
  const rail = `width:300px;height:4px;background:#ccc;position:relative;${hand}`
  const knob = `<b style="position:absolute;left:40px;top:-6px;width:16px;height:16px;border-radius:8px;background:#07f;${hand}"></b>`

  /** Each is what one rule of reading is for: without it, another line is read. */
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
    [
      'an entry that a sign takes out again, before the field for the next one',
      `<p>擅长乐器 <span style="${frame}"><i style="display:inline-block;width:90px;background:#eef">古典吉他 <button type=button>×</button></i><input style="border:0"></span></p>`,
      ['button "×"', 'textbox "擅长乐器" = "古典吉他"'],
    ],
    [
      'the answers to the only question of a screen that tells how far it is',
      `<div>4 / 7</div><h3>离哪家店近</h3><div>${['人民路店', '新城店']
        .map((name) => `<p class=op style="border:1px solid;${hand}">${name}</p>`)
        .join('')}</div><p style="${hand}">好了</p>`,
      ['radio "人民路店"', 'radio "新城店"', 'clickable "好了"'],
    ],
    [
      'a switch painted as a track and a knob',
      `<p>接受调剂 <span class=sw style="display:inline-block;width:44px;height:22px;background:#ccc;${hand}"><i style="display:block;width:44px;height:4px;background:#999"></i><b style="display:block;width:18px;height:18px;background:#fff"></b></span></p>`,
      ['clickable "接受调剂 图标 sw"'],
    ],
    [
      'a hidden box with the word for its state',
      `<p>服从分配 <label style="display:inline-block;${hand}"><input type=checkbox style="display:none"><span>否</span></label></p>`,
      ['switch "否"'],
    ],
    [
      'a framed message that begins like a list which asks, and an example in an empty list',
      `<table><tr><td>1.基本信息<td>2.教育经历</table><div class=msg style="border:1px solid;padding:6px">请选择民族！</div>
      <p>专业技能 <span style="${frame};${hand};width:200px"><input role=combobox style="border:0;width:9px"><i>如：Excel</i></span></p>`,
      ['combobox "专业技能"'],
    ],
    [
      'saved entries above the way to a next one',
      ['教育经历', '兼职经历']
        .map(
          (name) =>
            `<h3>${name}</h3><div class=ent style="border:1px solid;display:flex;${hand}"><b>江州</b><small>会计</small><i style="margin-left:auto">›</i></div><div class=add style="border:1px solid;${hand}">添加${name} <i>›</i></div>`,
        )
        .join(''),
      ['教育经历', '兼职经历'].flatMap((name) => [
        'clickable "江州 会计"',
        `clickable "添加${name}"`,
        'clickable "›"',
      ]),
    ],
    [
      'an icon that lies on its field',
      `<p style="position:relative">邮箱 <input style="width:200px">${svg(`position:absolute;left:180px;top:2px;${hand}`)}</p>`,
      ['textbox "邮箱"'],
    ],
    [
      'an arrow in the frame of its field',
      `<p>部门 <span style="border:1px solid;display:inline-block;width:200px;height:24px"><input readonly style="border:0;width:150px"><i class=arrow style="${dot};${hand}"></i></span></p>`,
      ['textbox "部门"'],
    ],
    [
      'a cross behind a name, and a circle before one',
      `<p><span style="${hand}" onclick=1>简历.pdf <i class=del style="${dot}"></i></span></p><p><span style="${hand}" onclick=1><i style="${dot}"></i>接受</span></p>`,
      ['clickable "简历.pdf 图标 del"', 'clickable "接受"'],
    ],
    [
      'stars before a word, in an area that listens',
      `<p onclick=1 style="${hand}">${five(`<i class=star style="${size}"></i>`)} 满意</p>`,
      [...stars('图标 star'), 'clickable "满意"'],
    ],
    [
      'a rank',
      '<p>专业排名：第 <input> 名 / 共 <input> 人</p>',
      ['textbox "专业排名："', 'textbox "专业排名："'],
    ],
    [
      'a list that listens for its buttons',
      '<div onclick=1><p>江州大学 <a href="#">编辑</a></p><button>添加学历</button></div>',
      ['link "编辑"', 'button "添加学历"'],
    ],
    [
      'stars that a page listens to from afar',
      `<p>英语水平 ${five(`<span class=st>${svg()}</span>`)}</p>`,
      stars('英语水平'),
    ],
    [
      'stars in two layers, the upper one half as wide',
      `<p>沟通 ${five(`<span style="position:relative;${size};${hand}"><i style="position:absolute;inset:0"></i><b style="position:absolute;left:0;top:0;width:7px;height:14px"></b></span>`)}</p>`,
      stars('沟通'),
    ],
    [
      'an icon below a veil over the whole page',
      `<div style="position:fixed;inset:0;${hand}"></div><p>语言 ${svg(hand).replace('<svg', '<svg class=x')}</p>`,
      ['clickable "图标"', 'clickable "语言 图标 x"'],
    ],
    [
      'a scale with a painted part of its line',
      `<p>薪资</p><div style="${rail}"><i style="position:absolute;left:0;width:40px;height:4px;background:#07f;${hand}"></i>${knob}</div>`,
      ['slider "薪资"'],
    ],
    [
      'a list whose first option only invites to choose',
      '<label>哪年毕业 <select><option value="">选一个<option>2026<option>2027</select></label>',
      ['combobox "哪年毕业" 可选：2026、2027'],
    ],
    [
      'a message that asks for something, and no list that does',
      `<p role=alert style="${hand}">请完善标红的信息</p><p>学历 <span style="${hand}">请选择</span></p>`,
      ['clickable "请完善标红的信息"', 'combobox "学历"'],
    ],
    [
      'a list drawn beside a field for machines',
      '<p>学历 <span><input tabindex=-1 aria-hidden=true style="opacity:0;position:absolute"><span tabindex=0 role=combobox aria-haspopup=listbox>请选择</span></span></p>',
      ['combobox "学历"'],
    ],
    [
      'a list drawn in the label of a button out of sight',
      `<label>学历 <button aria-haspopup=listbox style="opacity:0;position:absolute;width:1px;height:1px"></button><span style="${hand}">硕士</span></label>`,
      ['combobox "学历 硕士"'],
    ],
    [
      'a field for a prompt below the one that is typed in',
      `<p>学校 <span style="position:relative;display:inline-block;width:200px;height:24px"><input readonly tabindex=-1 value=请选择 style="position:absolute;inset:0;width:200px"><input style="position:absolute;inset:0;width:200px"></span></p>`,
      ['textbox "学校"'],
    ],
    [
      'a prompt that lets clicks through to its field',
      `<p>部门 <span style="position:relative"><input><span style="pointer-events:none;${hand};position:absolute;left:4px">如 研发部</span></span></p>`,
      ['textbox "部门"'],
    ],
    [
      'what is kept far beside the page, or cut off',
      '<p>姓名 <input></p><div style="position:absolute;clip-path:inset(50%)"><button>跳到正文</button></div><div style="position:absolute;left:-9999px"><button>打开菜单</button></div>',
      ['textbox "姓名"'],
    ],
    [
      'an open list within its own control',
      `<div role=combobox aria-expanded=true tabindex=0 style="width:200px;height:24px;position:relative">硕士<div style="position:absolute;top:40px"><div style="${hand}" onclick=1>本科</div><div style="${hand}" onclick=1>博士</div></div></div>`,
      ['combobox "硕士 本科 博士" = "硕士" (expanded)', 'clickable "本科"', 'clickable "博士"'],
    ],
    [
      'what the browser itself would not send',
      '<form><p>出生年份 <input value="没有" pattern="[0-9]+"></p></form>',
      ['textbox "出生年份" = "没有" (invalid)'],
    ],
    [
      'a file field within what is not shown',
      `<p>简历 <span><label for=cv style="${hand}">选择</label><span style="display:none"><input type=file id=cv></span></span></p>`,
      ['file "简历"'],
    ],
    [
      'a wheel that calls itself a slider',
      '<ul role=slider aria-orientation=vertical><li role=button>2003 年</li><li role=button>2004 年</li></ul>',
      ['button "2003 年"', 'button "2004 年"'],
    ],
    [
      'an open list that calls itself one to be opened',
      '<div role=combobox style="height:180px"><div role=option>北京</div><div role=option>上海</div></div>',
      ['option "北京"', 'option "上海"'],
    ],
    [
      'a column of options that calls itself one',
      `<ul role=menuitem>${['北京', '上海'].map((one) => `<li class=o style="${hand}" onclick=1>${one}</li>`).join('')}</ul>`,
      ['clickable "北京"', 'clickable "上海"'],
    ],
    [
      'a name that a site has taken for its own caption',
      '<p><label>* 姓名 <input value=姓名></label></p>',
      ['textbox "* 姓名" = "姓名"'],
    ],
    [
      'an entry without a name, and the next one beside its buttons',
      ['未填写', '云山大学']
        .map(
          (name) =>
            `<div class=ent style="border:1px solid;width:300px">${name} <b style="${hand}">编辑</b><b style="${hand}">删除</b></div>`,
        )
        .join(''),
      ['clickable "编辑"', 'clickable "删除"', 'clickable "编辑"', 'clickable "删除"'],
    ],
    [
      'words that narrow a list of jobs, and the tags of a job',
      `<style>a{padding:3px;background:#eee;${hand}}.on{background:#07f}</style><input placeholder=搜索职位>
      <div class=f><b>类别</b> <a class=on>全部</a><a>技术</a><a>产品</a></div><div class=f><b>时间</b> <select><option>不限</select></div>
      <div style="${hand}" onclick=1><b>会计</b> <u style="border:1px solid">校招</u><u style="border:1px solid">双休</u><u style="border:1px solid">上海</u></div>`,
      [
        'textbox "搜索职位"',
        'clickable "全部" (selected)',
        ...['技术', '产品'].map((name) => `clickable "${name}"`),
        'combobox "时间" = "不限" 可选：不限',
        ...['会计', '校招', '双休', '上海'].map((name) => `clickable "${name}"`),
      ],
    ],
    [
      'steps, tabs, tools and pages around fields',
      `<style>.o{display:inline-block;padding:3px;border:1px solid;${hand}}.on{color:#07f}</style><h1>网申</h1>
      <div><i class="o on">1 基本信息</i><i class=o>2 教育经历</i><i class=o>3 附件</i></div><div><i class="o on">中文简历</i><i class=o>英文简历</i></div>
      <div class=r><label>姓名</label><input></div><div class=r><label>证明</label>学信网报告 <i class=o>查看</i><i class=o>下载</i><i class=o>删除</i></div>
      <div class=r><label></label><button>保存</button><button>取消</button></div><div>共 30 条 <i class="o on">1</i><i class=o>2</i><i class=o>3</i></div>`,
      [
        'clickable "1 基本信息" (selected)',
        'clickable "2 教育经历"',
        'clickable "3 附件"',
        'clickable "中文简历" (selected)',
        'clickable "英文简历"',
        'textbox "姓名"',
        ...['查看', '下载', '删除'].map((name) => `clickable "${name}"`),
        'button "保存"',
        'button "取消"',
        'clickable "1" (selected)',
        'clickable "2"',
        'clickable "3"',
      ],
    ],
    [
      'an option with a box of its own',
      '<div role=option><input type=checkbox>杭州</div>',
      ['option "杭州"'],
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
      <p>邮编 <input oninput="this.nextElementSibling.textContent = \`还可输入 \${99 - this.value.length} 字\`"><i style="color:red">还可输入 99 字</i></p>`)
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
      '「否的」：完成，回答的是「党员」',
    ])
    const again = await fill('江州', '江南省', '139', 'lin@example.cn')
    expect(again.filter((line) => line.includes('失败'))).toEqual([
      '「手机」：失败，网页不接受填入的内容，提示：手机号格式不正确',
    ])
    const right = await fill('江州', '江南省', '13800138000', 'lin@example.cn')
    expect(right.join()).not.toContain('失败')
    const bare = await fill('江州', '江南省', '+86 138-0013-8001', 'lin@example.cn')
    expect(bare[2]).toBe('「手机」：完成，现在是「13800138001」')
  })

  test('nothing is refused by what only screen readers are told, or by boxes that have moved', async () => {
    const item = (name: string) => `<li><label><input type=checkbox>${name}</label></li>`
    await browser.show(`<p>学校 <input oninput="live.textContent = '1 result is available'"></p>
      <div id=live role=status style="position:absolute;left:-9999px"></div>
      <p>意向城市</p><div style="display:flex"><ul id=offered>${item('上海')}${item('杭州')}</ul>
      <div><button onclick="for (const one of offered.querySelectorAll(':checked')) { one.checked = false; chosen.append(one.closest('li')) }">&gt;</button><button>&lt;</button></div><ul id=chosen></ul></div>`)
    const turns = await hands.take([
      ['学校', '江州大学'],
      ['意向城市', '杭州'],
    ])
    expect(turns.map(({ text }) => text).join()).not.toContain('失败')
    expect(await browser.evaluate('chosen.textContent')).toBe('杭州')
  })

  test('a link is pressed by the button of the same words within it', async () => {
    await browser.show('<a href="#form"><button>申请职位</button></a>')
    const [turn] = await hands.take([['申请职位', '']])
    expect(turn!.text).toContain('点击「申请职位」：完成')
  })

  test('a drawn list that the next answer empties is told as a failure', async () => {
    const list = (id: string, caption: string, names: string[], then = '') => {
      const choose = `this.parentNode.hidden = true; ${id}.textContent = this.textContent; ${then}`
      const items = names.map((name) => `<li onclick="${choose}">${name}</li>`).join('')
      return `<div>${caption} <span id=${id} onclick="this.nextElementSibling.hidden = false">请选择</span><ul hidden>${items}</ul></div>`
    }
    await browser.show(`
      <style>span{display:inline-block;width:200px;border:1px solid}span,li{cursor:pointer}ul{position:absolute;z-index:1;background:#fff}</style>
      ${list('town', '城市', ['江州', '海州'])}
      ${list('area', '省份', ['江南省', '海东省'], "town.textContent = '请选择'")}`)
    const [turn] = await hands.take([
      ['城市', '海州'],
      ['省份', '海东省'],
    ])
    expect(turn!.text).toContain('「城市」：失败，填好后又被网页清空了')
  })

  test('a photo that its page only shows is there, and a sample is none', async () => {
    const sample = (colour: string) =>
      `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'><rect width='99' height='99' fill='${colour}'/></svg>`
    const box = `<p>证件照</p><div><img width=90 height=90 src="${sample('red')}"><input type=file></div>`
    expect(await seen(box)).toContain('file "证件照"')
    await browser.evaluate(`document.querySelector('img').src = "${sample('blue')}"; 0`)
    expect(await hands.page.observe()).toContain('file "证件照" = "图片"')
  })

  test('a row is told by the caption that it holds, not by its neighbour', async () => {
    const row = (caption: string) =>
      `<div role=button class=cell onclick="this.lastChild.textContent = '本科'"><span>${caption}</span> <span>请选择</span></div>`
    await browser.show(`${row('学历')}<p>可多选</p>${row('学位')}`)
    const told = async (value: string) => {
      const { nodes } = await hands.page.look()
      const ref = nodes.find(({ name }) => name.startsWith('学位'))!.ref!
      return (await hands.tools.act!.run({ actions: [{ type: 'fill', ref, value }] }, 'call')).text
    }
    expect(await told('硕士')).toContain('填写「学位」：失败')
    expect(await told('博士')).toContain('填写「学位」：失败')
  })

  test('a town that is only the way to its districts is told with them', async () => {
    const row = (name: string, act = '1') => `<div style="${hand}" onclick="${act}">${name}</div>`
    const show = (id: string) => `document.getElementById('${id}').style.display = 'block'`
    const box = 'position:absolute;display:none;top:60px;width:120px'
    await browser.show(`<p>现居城市 <span style="${frame};${hand};width:200px;height:24px" onclick="${show('towns')}">请选择</span></p>
      <div id=towns style="${box};left:0">${row('江苏省 ›')}${row('上海市 ›', show('districts'))}</div>
      <div id=districts style="${box};left:130px">${row('黄浦区')}${row('杨浦区')}</div>`)
    const [turn] = await hands.take([['现居城市', '上海市']])
    expect(turn!.text).toContain('没有「上海市」这个选项，现有：上海市/黄浦区、上海市/杨浦区')
  })

  test('a list that a press beside it closes is closed in a dialog that holds the focus, too', async () => {
    const item = (name: string) =>
      `<li role=option onclick="field.value = this.textContent">${name}</li>`
    await browser.show(`<div role=dialog tabindex=-1 style="position:fixed;inset:0;padding:20px">
      <p>学历 <input id=field readonly onclick="offered.hidden = false"></p><ul id=offered hidden>${item('本科')}${item('硕士')}</ul></div>
      <script>onmousedown = ({ target }) => { if (!offered.contains(target) && target !== field) offered.hidden = true }</script>`)
    const [turn] = await hands.take([['学历', '硕士']])
    expect(turn!.text).toContain('「学历」：完成')
    expect(turn!.text).not.toContain('option')
  })

  test('numbers may be written as such, and a step that names no field spoils no other', async () => {
    await browser.show('<p>身高 <input></p>')
    const [field] = (await hands.page.look()).nodes.filter(({ ref }) => ref)
    const height = { type: 'fill', ref: Number(field!.ref), value: 178 }
    const act = async (...actions: object[]) => hands.tools.act!.run({ actions }, 'call')
    expect(await act(height)).toMatchObject({ isError: false })
    expect((await act(height, { type: 'fill', value: '男' })).text).toContain('「身高」：完成')
    expect((await act({ ...height, value: undefined })).text).toContain('失败，fill 需要 value')
    expect(await hands.page.observe()).toContain('"178"')
  })

  test('an empty text empties a field, or is refused', async () => {
    await browser.show(`<p>主页 <input value="没有"></p><label>届别 <select><option value="">请选择<option selected>2027</select></label>
      <p>生日 <input type=date value=2004-09-18></p><p>城市 <input readonly value=杭州></p>`)
    const refs = (await hands.page.look()).nodes.flatMap(({ ref }) => ref ?? [])
    const actions = refs.map((ref) => ({ type: 'fill', ref, value: '' }))
    const { text } = await hands.tools.act!.run({ actions }, 'call')
    expect(text.match(/：(完成|失败)/g)).toEqual(['：完成', '：完成', '：完成', '：失败'])
    const values = (await hands.page.look()).nodes.flatMap(({ ref, value }) => (ref ? value : []))
    expect(values).toEqual(['', '', '', '杭州'])
  })

  test('the heading of a sheet is none of its answers', async () => {
    const row = (text: string) => `<div style="padding:8px;${hand}" onclick=1>${text}</div>`
    await browser.show(`<div style="${hand}" onclick="sheet.hidden = false">班次 <span>请选择</span> ›</div>
      <div id=sheet hidden style="position:fixed;bottom:0">${['班次', '早班', '晚班'].map(row).join('')}</div>`)
    const [turn] = await hands.take([['班次', '?']])
    expect(turn!.text).toContain('可选：早班、晚班\n')
  })

  test('all options of a long list are told when they are asked for', async () => {
    const options = Array.from({ length: 300 }, (_, at) => `<option>专业${at}号</option>`)
    await browser.show(`<label>专业 <select>${options.join('')}</select></label>`)
    const [turn] = await hands.take([['专业', '?']])
    expect(turn!.text).toContain('、专业299号\n')
  })
})
