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
}
