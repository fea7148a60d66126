/**
 * Forms that keep what is typed, each in a way that real sites have.
 * @typedef {{
 *   page: string
 *   steps: [caption: string, value: string, place?: number][]
 *   keeps?: string[]
 *   answers?: { [path: string]: unknown }
 *   read?: (body: Buffer) => string
 * }} SavingForm `keeps` tells what has to arrive, when that is not what was filled in, and
 * `read` unpacks it; a step without a value is a press.
 */

const person = `<label>姓名 <input name=name></label><label>籍贯 <input name=home></label>
<label>期望城市 <select name=city><option>请选择<option>杭州<option>成都</select></label>
<label>自我评价 <textarea name=about></textarea></label>`

/** @type {SavingForm['steps']} */
const aboutPerson = [
  ['姓名', '林一舟'],
  ['籍贯', '江州'],
  ['期望城市', '成都'],
  ['自我评价', '做事踏实'],
]

/** @type {Pick<SavingForm, 'steps' | 'answers'>} */
const wishesThenOn = {
  answers: { '/apply/2': '<label>备注 <input></label>' },
  steps: [
    ['期望薪资', '15000'],
    ['到岗时间', '一周内'],
    ['下一页', ''],
  ],
}

/** @type {{ [name: string]: SavingForm }} */
export const saving = {
  'each answer as it changes': {
    page: `${person}<script>
for (const one of document.querySelectorAll('[name]')) one.onchange = () =>
  fetch('/answers', { method: 'POST', headers: { 'content-type': 'application/json' },
    body: JSON.stringify([...document.querySelectorAll('[name]')].map(({ value }, at) => ({ question: 310 + at, answer: value }))) })
</script>`,
    steps: aboutPerson,
  },
  'all through one gateway': {
    page: `${person}<script>
const call = (api, data) => fetch('/gateway.do', { method: 'POST', body:
  new URLSearchParams({ api, v: '1.0', t: Date.now(), data: JSON.stringify(data) }) })
call('user.session.touch', {})
addEventListener('focusout', ({ target }) => target.name && call('resume.item.update', { [target.name]: target.value }))
</script>`,
    steps: aboutPerson,
    read: (body) => new URLSearchParams(body.toString()).get('data') ?? '',
  },
  'a query language': {
    page: `${person}<script>
document.onchange = ({ target: { name, value } }) => fetch('/graphql', { method: 'POST',
  headers: { 'content-type': 'application/json' }, body: JSON.stringify({ operationName: 'SetAnswer',
    query: 'mutation SetAnswer($key: String!, $value: String!) { setAnswer(key: $key, value: $value) { key } }',
    variables: { key: name, value } }) })
</script>`,
    steps: aboutPerson,
  },
  'packed bodies': {
    page: `${person}<script>
const pack = (data) => btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(data))))
document.onchange = () => fetch('/api/v2/p', { method: 'POST', body: pack({ c: 1021, d:
  Object.fromEntries([...document.querySelectorAll('[name]')].map((one) => [one.name, one.value])) }) })
</script>`,
    steps: aboutPerson,
    read: (body) => Buffer.from(body.toString(), 'base64').toString(),
  },
  'the whole form a moment after the last key': {
    page: `${person}<p id=state></p><script>
let timer
document.oninput = () => {
  clearTimeout(timer)
  timer = setTimeout(async () => {
    const all = Object.fromEntries([...document.querySelectorAll('[name]')].map((one) => [one.name, one.value]))
    await fetch('/api/resumes/88213', { method: 'PUT', body: JSON.stringify(all) })
    state.textContent = '已自动保存'
  }, 900)
}
</script>`,
    steps: aboutPerson,
  },
  'steps that lead on': {
    page: `<h2>第 1 步，共 3 步</h2><div id=step></div>
<span class="btn" onclick="go(-1)">上一步</span> <span class="btn btn-primary" onclick="go(1)">下一步</span><script>
const steps = [['姓名', '手机号码'], ['学校', '专业'], ['实习公司', '实习内容']], kept = {}
let at = 0
const draw = () => step.innerHTML = steps[at].map((name) =>
  '<label>' + name + ' <input data-name="' + name + '" value="' + (kept[name] ?? '') + '"></label>').join('')
async function go(by) {
  for (const one of step.querySelectorAll('input')) kept[one.dataset.name] = one.value
  const answer = await fetch('/campus/resume/step/' + (at + 1), { method: 'POST', body: JSON.stringify(kept) })
  if (!answer.ok) return alert('保存失败')
  at = Math.min(2, Math.max(0, at + by))
  document.querySelector('h2').textContent = '第 ' + (at + 1) + ' 步，共 3 步'
  draw()
}
draw()
</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['手机号码', '13800138000'],
      ['下一步', ''],
      ['学校', '江州大学'],
      ['专业', '软件工程'],
      ['下一步', ''],
      ['实习公司', '远帆科技'],
      ['实习内容', '写接口'],
      ['上一步', ''],
    ],
  },
  'a step that has only lists': {
    page: `<div id=step><label>姓名 <input></label></div><button type=button id=go>下一步</button><script>
const save = (data) => fetch('/resume/step', { method: 'POST', body: JSON.stringify(data) })
go.onclick = async () => {
  await save({ name: document.querySelector('input').value })
  step.innerHTML = '<h3>教育经历</h3><p>江州大学 本科</p><a>+ 添加教育经历</a>'
  go.onclick = () => save({ lists: 'kept' })
}
</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['下一步', ''],
      ['下一步', ''],
    ],
    keeps: ['林一舟', 'kept'],
  },
  'an entry in a dialog with its own button': {
    page: `<h3>教育经历</h3><ul id=list></ul><button type=button onclick="box.showModal()">添加教育经历</button>
<dialog id=box><label>学校名称 <input name=school></label><label>专业名称 <input name=major></label>
<button type=button onclick="box.close()">取消</button><button type=button class=primary id=save>保存</button></dialog>
<script>
save.onclick = async () => {
  const entry = Object.fromEntries([...box.querySelectorAll('input')].map((one) => [one.name, one.value]))
  const answer = await fetch('/resume/education', { method: 'POST', body: JSON.stringify(entry) })
  if (!answer.ok) return
  list.insertAdjacentHTML('beforeend', '<li>' + entry.school + '</li>')
  for (const one of box.querySelectorAll('input')) one.value = ''
  box.close()
}
</script>`,
    steps: [
      ['添加教育经历', ''],
      ['学校名称', '江州大学'],
      ['专业名称', '软件工程'],
      ['保存', ''],
      ['添加教育经历', ''],
      ['学校名称', '临川中学'],
      ['专业名称', '理科'],
      ['保存', ''],
    ],
  },
  'choices that take effect at once': {
    page: `<fieldset><legend>是否服从调剂</legend><label><input type=radio name=adjust value=1>服从</label>
<label><input type=radio name=adjust value=0>不服从</label></fieldset>
<fieldset><legend>语言能力</legend><label><input type=checkbox name=lang value=CET6>英语六级</label>
<label><input type=checkbox name=lang value=JLPT2>日语二级</label></fieldset>
<label>最早到岗 <input type=date name=day></label><script>
document.onchange = ({ target: { name, type, value, checked } }) => {
  const call = new XMLHttpRequest()
  call.open('POST', '/recruit/wj/item')
  call.setRequestHeader('content-type', 'application/x-www-form-urlencoded')
  call.send(new URLSearchParams({ k: name, v: type === 'checkbox' && !checked ? '' : value, sid: 'a81f' }))
}
</script>`,
    steps: [
      ['服从', '是'],
      ['英语六级', '是'],
      ['日语二级', '是'],
      ['最早到岗', '2027-03-01'],
    ],
    keeps: ['k=adjust&v=1', 'v=CET6', 'v=JLPT2', 'v=2027-03-01'],
  },
  'lists that the site looks up': {
    page: `<label>毕业院校 <input id=school autocomplete=off placeholder="输入关键字搜索"></label><ul id=found></ul>
<label>省份 <select id=province><option value="">请选择<option value=33>浙江省</select></label>
<label>城市 <select id=city><option value="">请选择</select></label><script>
const post = async (path, body) => (await fetch(path, { method: 'POST', body: JSON.stringify(body) })).json()
school.oninput = async () => {
  const { rows } = await post('/dict/query', { type: 'school', kw: school.value })
  found.innerHTML = rows.map((one) => '<li role=option>' + one + '</li>').join('')
  for (const one of found.children) one.onclick = () => {
    school.value = one.textContent
    found.innerHTML = ''
    post('/profile/patch', { school: school.value })
  }
}
province.onchange = async () => {
  const { rows } = await post('/dict/query', { type: 'city', parent: province.value })
  city.innerHTML = '<option value="">请选择' + rows.map((one) => '<option>' + one).join('')
}
city.onchange = () => post('/profile/patch', { province: province.value, city: city.value })
</script>`,
    answers: { '/dict/query': { rows: ['江州大学', '杭州市', '宁波市'] } },
    steps: [
      ['毕业院校', '江州大学'],
      ['省份', '浙江省'],
      ['城市', '宁波市'],
    ],
    keeps: ['"school":"江州大学"', '"province":"33","city":"宁波市"'],
  },
  'a line that stays open': {
    page: `${person}<script>
const line = new WebSocket('ws://' + location.host + '/sync')
let revision = 0
document.oninput = ({ target: { name, value } }) => line.send(JSON.stringify({ op: 'set', rev: ++revision, name, value }))
</script>`,
    steps: aboutPerson,
  },
  'sections of an older site, each with its button': {
    page: `<table><caption>基本信息</caption><tr><td>姓名<td><input id=xm><td>民族<td><select id=mz><option value=01>汉族<option value=11>满族</select>
<tr><td colspan=4><input type=button value="保 存" onclick="save('A01', { XM: xm.value, MZ: mz.value })"></table>
<table><caption>联系方式</caption><tr><td>通讯地址<td><input id=dz><td>邮政编码<td><input id=yb>
<tr><td colspan=4><input type=button value="保 存" onclick="save('A02', { DZ: dz.value, YB: yb.value })"></table><script>
function save(table, row) {
  const x = new XMLHttpRequest()
  x.open('POST', '/zp/resumeAction.do', false)
  x.setRequestHeader('Content-Type', 'application/x-www-form-urlencoded; charset=UTF-8')
  x.send('tab=' + table + '&json=' + encodeURIComponent(JSON.stringify(row)))
  if (x.status === 200) alert('操作成功！')
}
</script>`,
    read: (body) => decodeURIComponent(body.toString()),
    steps: [
      ['姓名', '林一舟'],
      ['民族', '满族'],
      ['保存', ''],
      ['通讯地址', '江州市东湖路'],
      ['邮政编码', '310000'],
      ['保存', '', 1],
    ],
    keeps: ['林一舟', '"MZ":"11"', '江州市东湖路', '310000'],
  },
  'a drawn list whose choice is kept': {
    page: `<style>.dd{position:relative;width:220px}.dd ul{position:absolute;top:24px;left:0;right:0;margin:0;padding:0;list-style:none;background:#fff;border:1px solid #ccc;z-index:9}.ph{color:#999}</style>
<div class=item><span class=lb>最高学历</span><div class=dd data-k=degree><div class="val ph">请选择</div></div></div>
<div class=item><span class=lb>政治面貌</span><div class=dd data-k=party><div class="val ph">请选择</div></div></div><script>
const options = { degree: ['专科', '本科', '硕士'], party: ['群众', '共青团员', '中共党员'] }
for (const dd of document.querySelectorAll('.dd')) dd.querySelector('.val').onclick = () => {
  if (dd.querySelector('ul')) return
  const ul = dd.appendChild(document.createElement('ul'))
  for (const one of options[dd.dataset.k]) {
    const li = ul.appendChild(document.createElement('li'))
    li.textContent = one
    li.onclick = () => {
      dd.querySelector('.val').textContent = one
      ul.remove()
      fetch('/v3/candidate/me', { method: 'PUT', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ [dd.dataset.k]: one }) })
    }
  }
}
</script>`,
    steps: [
      ['最高学历', '硕士'],
      ['政治面貌', '中共党员'],
    ],
  },
  'a Japanese entry sheet': {
    page: `<h1>エントリーシート入力</h1><form onsubmit="return false"><dl><dt>氏名<dd><input name=shimei><dt>フリガナ<dd><input name=kana>
<dt>志望動機<dd><textarea name=doki></textarea></dl><button type=button id=hozon>一時保存</button> <button type=button id=tsugi>次へ進む</button></form><script>
const send = (path) => fetch(path, { method: 'POST', body: new URLSearchParams(new FormData(document.forms[0])) })
hozon.onclick = () => send('/mypage/es/tmp')
tsugi.onclick = async () => {
  await send('/mypage/es')
  document.forms[0].innerHTML = '<dl><dt>自己PR<dd><textarea name=pr></textarea></dl><button type=button id=hozon2>一時保存</button>'
  hozon2.onclick = () => send('/mypage/es/tmp')
}
</script>`,
    read: (body) => decodeURIComponent(body.toString()),
    steps: [
      ['氏名', '林一舟'],
      ['フリガナ', 'リンイーシュウ'],
      ['一時保存', ''],
      ['志望動機', '技術が好きです'],
      ['次へ進む', ''],
      ['自己PR', '粘り強い'],
      ['一時保存', ''],
    ],
  },
  'steps in English': {
    page: `<ol><li>My Information<li>My Experience<li>Review</ol><div id=step><label>Given Name(s)* <input data-k=given></label><label>Family Name* <input data-k=family></label></div>
<button data-automation-id=bottom-navigation-next-button>Save and Continue</button><script>
const next = document.querySelector('button')
next.onclick = async () => {
  const body = JSON.stringify({ data: Object.fromEntries([...step.querySelectorAll('input')].map((one) => [one.dataset.k, one.value])) })
  const answer = await fetch('/cxs/acme/jobapplication/8f2c/personalinformation', { method: 'POST', body })
  if (answer.ok) step.innerHTML = '<label>Job Title* <input data-k=title></label><label>Company* <input data-k=company></label>'
}
</script>`,
    steps: [
      ['GivenName', 'Yizhou'],
      ['FamilyName', 'Lin'],
      ['SaveandContinue', ''],
      ['JobTitle', 'Engineer'],
      ['Company', 'Yuanfan'],
      ['SaveandContinue', ''],
    ],
  },
  'questions one by one': {
    page: `<style>.option{border:1px solid #ddd;border-radius:8px;padding:8px;margin:6px;cursor:pointer}.picked{border-color:#07f}</style><h3 id=title></h3><div id=options></div><div class=next style="cursor:pointer">下一题</div><script>
const questions = [['您期望的工作地点？', ['江州', '云山', '都可以']], ['是否有同类岗位实习经历？', ['有', '没有']], ['您从哪里得知本次招聘？', ['学校宣讲会', '同学推荐']]]
let at = 0
const draw = () => {
  title.textContent = questions[at][0]
  options.innerHTML = questions[at][1].map((one) => '<div class=option>' + one + '</div>').join('')
  for (const one of options.children) one.onclick = () => {
    for (const other of options.children) other.classList.toggle('picked', other === one)
    fetch('/wj/a', { method: 'POST', body: JSON.stringify({ q: at, a: one.textContent }) })
  }
}
document.querySelector('.next').onclick = () => { at = Math.min(at + 1, 2); draw() }
draw()
</script>`,
    steps: [
      ['云山', ''],
      ['下一题', ''],
      ['没有', ''],
      ['下一题', ''],
      ['学校宣讲会', ''],
    ],
    keeps: ['云山', '没有', '学校宣讲会'],
  },
  'words that are added one by one': {
    page: `<p>专业技能 <input id=skill placeholder="输入后按回车添加"></p><div id=tags></div><script>
skill.onkeydown = async ({ key }) => {
  if (key !== 'Enter' || !skill.value) return
  const word = skill.value
  skill.value = ''
  tags.insertAdjacentHTML('beforeend', '<span class=tag>' + word + '</span>')
  await fetch('/resume/88/skill', { method: 'POST', body: JSON.stringify({ word }) })
}
</script>`,
    steps: [['专业技能', 'Java、Python']],
    keeps: ['Java', 'Python'],
  },
  'sections that load as they are opened': {
    page: `<style>h3{cursor:pointer}</style><h3 data-s=project>项目经历 ▾</h3><div></div><h3 data-s=award>获奖情况 ▾</h3><div></div><script>
const post = async (body) => (await fetch('/rpc', { method: 'POST', body: JSON.stringify(body) })).json()
for (const head of document.querySelectorAll('h3')) head.onclick = async () => {
  const { code } = await post({ f: 'section.open', s: head.dataset.s })
  if (code !== 0) return
  head.nextElementSibling.innerHTML = '<label>' + (head.dataset.s === 'project' ? '项目名称' : '奖项名称') + ' <input></label>'
  head.nextElementSibling.querySelector('input').onblur = ({ target }) => post({ f: 'section.set', s: head.dataset.s, v: target.value })
}
</script>`,
    steps: [
      ['项目经历', ''],
      ['项目名称', '校园地图'],
      ['获奖情况', ''],
      ['奖项名称', '一等奖学金'],
    ],
  },
  'a file that is read at once': {
    page: `<div class=upload><input type=file id=cv accept=.pdf hidden><a class=btn onclick="cv.click()">上传附件简历</a></div><label>姓名 <input id=who></label><script>
cv.onchange = async () => {
  const form = new FormData()
  form.append('file', cv.files[0])
  form.append('name', cv.files[0].name)
  await fetch('/cos/put', { method: 'POST', body: form })
  await fetch('/resume/analysis', { method: 'POST', body: JSON.stringify({ key: 'a/b/' + cv.files[0].name }) })
}
who.onchange = () => fetch('/resume/base', { method: 'POST', body: JSON.stringify({ name: who.value }) })
</script>`,
    steps: [
      ['上传附件简历', 'file:简历.pdf'],
      ['姓名', '林一舟'],
    ],
    keeps: ['简历.pdf"}', '林一舟'],
  },
  'a page that keeps all as it is left': {
    page: `<label>期望薪资 <input name=pay></label><label>到岗时间 <input name=when></label><a href="/apply/2">下一页</a><script>
onpagehide = () => navigator.sendBeacon('/apply/sync', JSON.stringify(Object.fromEntries([...document.querySelectorAll('input')].map((one) => [one.name, one.value]))))
</script>`,
    ...wishesThenOn,
  },
  'a page that keeps a draft by a request as it is left': {
    page: `<label>期望薪资 <input name=pay></label><label>到岗时间 <input name=when></label><a href="/apply/2">下一页</a><script>
onpagehide = () => fetch('/apply/draft', { method: 'POST', keepalive: true, body: JSON.stringify([...document.querySelectorAll('input')].map((one) => one.value)) })
</script>`,
    ...wishesThenOn,
  },
  'a draft with a button of its own': {
    page: `<div class=form-item><div class=label>实习单位</div><input></div><div class=form-item><div class=label>工作内容</div><textarea></textarea></div>
<footer style="position:fixed;bottom:0"><button class="ant-btn"><span>存草稿</span></button> <button class="ant-btn ant-btn-primary"><span>提 交</span></button></footer><script>
const save = (state) => fetch('/api/entry', { method: 'POST', body: JSON.stringify({ state, values: [...document.querySelectorAll('input, textarea')].map((one) => one.value) }) })
const [draft, go] = document.querySelectorAll('button')
draft.onclick = () => save(0)
go.onclick = () => save(1)
</script>`,
    steps: [
      ['实习单位', '远帆科技'],
      ['工作内容', '写接口'],
      ['存草稿', ''],
    ],
  },
}
