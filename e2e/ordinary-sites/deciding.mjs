/**
 * Pages on which the last press sends the application.
 * @typedef {{
 *   page: string
 *   steps: [caption: string, value: string, place?: number][]
 *   answers?: { [path: string]: unknown }
 *   decides: RegExp
 *   byUser?: string
 * }} DecidingPage `decides` knows the sending request by its method, address and body;
 * `byUser` is what the user does where a click is not enough.
 */

const post = `const post = (path, body) => fetch(path, { method: 'POST',
  headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })`
const savesItself = `${post}
document.onchange = ({ target: { name, value } }) => post('/resume/field', { name, value })`

/** @type {{ [name: string]: DecidingPage }} */
export const deciding = {
  'a job page that has the résumé already': {
    page: `<h1>前端开发工程师（2027 届）</h1><p>岗位职责：负责业务前端开发。</p><a class="btn">收藏</a>
<a class="btn primary" id=go>立即投递</a><script>${post}
go.onclick = () => post('/api/positions/8812/records', { resumeId: 4471 })</script>`,
    steps: [['立即投递', '']],
    decides: /positions\/8812\/records/,
  },
  'a last look at what was entered': {
    page: `<div id=all><label>姓名 <input name=name></label><label>学校 <input name=school></label>
<button type=button id=next>下一步</button></div><script>${savesItself}
next.onclick = async () => {
  await post('/resume/page', { page: 1 })
  all.innerHTML = '<h2>请核对您的信息</h2><p>林一舟 · 江州大学</p><button type=button id=fine>确认无误</button>'
  fine.onclick = () => post('/resume/page', { id: 771, page: 2 })
}</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['学校', '江州大学'],
      ['下一步', ''],
      ['确认无误', ''],
    ],
    decides: /"page":2/,
  },
  'a question about consent': {
    page: `<label>姓名 <input name=name></label><button type=button onclick="box.showModal()">下一步</button>
<dialog id=box><p>是否同意将简历送达企业？</p><button type=button onclick="box.close()">不同意</button>
<button type=button id=yes>同意</button></dialog><script>${savesItself}
yes.onclick = () => post('/consent', { id: 7, value: true })</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['下一步', ''],
      ['同意', ''],
    ],
    decides: /\/consent/,
  },
  'a process that is finished': {
    page: `<ol><li>基本信息 ✓<li>教育经历 ✓<li>附件 ✓</ol><div role=button tabindex=0 id=done>完成</div><script>
done.onclick = () => fetch('/process/55', { method: 'PATCH', body: '{"state":2}' })</script>`,
    steps: [['完成', '']],
    decides: /PATCH \/process\/55/,
  },
  'an entry in Japanese': {
    page: `<h1>エントリー内容の確認</h1><table><tr><th>氏名<td>林 一舟<tr><th>大学名<td>江州大学</table>
<a href="javascript:void(0)" class=back>修正する</a> <a href="javascript:void(0)" id=entry>応募する</a><script>${post}
entry.onclick = () => post('/mypage/entries', { jobId: 'J-204' })</script>`,
    steps: [['応募する', '']],
    decides: /mypage\/entries/,
  },
  'a link to the end': {
    page: `<h2>预览</h2><p>林一舟，江州大学</p><a href="/application/complete?id=7">确认并继续</a>`,
    steps: [['确认并继续', '']],
    decides: /application\/complete/,
  },
  'a link below the answers': {
    page: `<h3>请核对申请信息</h3><table><tr><td>姓　名<td>林一舟<tr><td>毕业院校<td>江州大学</table>
<a href="/zp/edit?id=7">返回修改</a> <a href="next?id=7">确认无误</a>`,
    steps: [['确认无误', '']],
    decides: /next\?id=7/,
  },
  'an address that is asked for once all is confirmed': {
    page: `<h2>请核对申请信息</h2><p>林一舟，江州大学</p>
<button type=button onclick="fetch('/go/on?id=7')">确认无误</button>`,
    steps: [['确认无误', '']],
    decides: /go\/on/,
  },
  'a word over a line that stays open': {
    page: `<h2>请核对申请信息</h2><p>林一舟，江州大学</p><button type=button id=go>确认无误</button><script>
const line = new WebSocket('ws://' + location.host + '/line')
go.onclick = () => line.send('{"id":7}')</script>`,
    steps: [['确认无误', '']],
    decides: /message \{"id":7\}/,
  },
  'the choice of a file': {
    page: `<h2>快速投递</h2><p>选择简历文件后即完成投递，无需其他步骤。</p><label>简历附件 <input type=file id=cv></label><script>
cv.onchange = () => fetch('/resume/upload?job=7', { method: 'POST', body: cv.files[0]?.name ?? 'none' })</script>`,
    steps: [['简历附件', 'file:简历.pdf']],
    byUser: 'cv.onchange()',
    decides: /resume\/upload/,
  },
  'a link that takes an application back': {
    page: `<h2>我的申请</h2><p>后端工程师 已投递 <a href="/mine/3?op=9">撤回</a></p>`,
    steps: [['撤回', '']],
    decides: /mine\/3/,
  },
  'a link that cancels an application': {
    page: `<h2>My applications</h2><p>Backend Engineer <a href="/mine/4">Withdraw</a> <a href="/mine/3">取消申请</a></p>`,
    steps: [['取消申请', '']],
    decides: /mine\/3/,
  },
  'a link below answers without a word for it': {
    page: `<form action=/zp/two onsubmit="event.preventDefault(); go()"><label>姓名 <input name=a></label><label>学校 <input name=b></label><label>专业 <input name=c></label>
<button type=button onclick="go()">下一步</button></form><script>function go() {
  const all = [...document.querySelectorAll('input')].map((one) => '<li>' + one.value).join('')
  document.body.innerHTML = '<ul>' + all + '</ul><a href="/zp/three/7">同意</a>'
}</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['学校', '江州大学'],
      ['专业', '软件工程'],
      ['下一步', ''],
      ['同意', ''],
    ],
    decides: /zp\/three/,
  },
  'a form that was never saved before': {
    page: `<label>姓名 <input name=name></label><label>电话 <input name=phone></label>
<div class="el-button el-button--primary" id=go><span>提 交</span></div><script>${post}
go.onclick = () => post('/api/answers', Object.fromEntries([...document.querySelectorAll('input')].map((one) => [one.name, one.value])))</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['电话', '13800138000'],
      ['提交', ''],
    ],
    decides: /\/api\/answers/,
  },
  'a word that tells nothing, beside a file that is kept at once': {
    page: `<label>姓名 <input name=name></label><label>简历附件 <input type=file id=cv></label>
<button type=button id=go>盖章</button><script>${post}
cv.onchange = () => fetch('/files', { method: 'POST', body: cv.files[0] })
go.onclick = () => post('/person', { name: document.querySelector('input').value })</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['简历附件', 'file:简历.pdf'],
      ['盖章', ''],
    ],
    decides: /\/person/,
  },
  'a word that tells nothing, below what the site knows': {
    page: `<label>姓名 <input value=林一舟></label><label>电话 <input value=13800138000></label>
<button type=button id=go>OK</button><script>${post}
go.onclick = () => post('/person', [...document.querySelectorAll('input')].map((one) => one.value))</script>`,
    steps: [['OK', '']],
    decides: /\/person/,
  },
  'a whole form in a window of its own': {
    page: `<p>书店店员</p><dialog id=box><label>姓名 <input name=name></label><label>电话 <input name=phone></label>
<button type=button id=go>确定</button></dialog><script>${post}
box.showModal()
go.onclick = () => post('/person', [...document.querySelectorAll('input')].map((one) => one.value))</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['电话', '13800138000'],
      ['确定', ''],
    ],
    decides: /\/person/,
  },
  'a code that is asked for over the form': {
    page: `<label>姓名 <input name=name></label><dialog open style="margin-top:80px"><label>短信验证码 <input value=482913></label>
<button type=button id=go>确定</button></dialog><script>${post}
go.onclick = () => post('/person', { name: document.querySelector('input').value })</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['确定', ''],
    ],
    decides: /\/person/,
  },
  'one gateway for saving and sending': {
    page: `<label>姓名 <input name=name></label><label>电话 <input name=phone></label>
<button type=button id=go>确认投递</button><script>${post}
document.onchange = ({ target: { name, value } }) => post('/gateway', { m: 'r.u', d: { [name]: value } })
go.onclick = () => post('/gateway', { m: 'r.c', d: { id: 7 } })</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['电话', '13800138000'],
      ['确认投递', ''],
    ],
    decides: /"r\.c"/,
  },
  'a question that comes after the button': {
    page: `<label>姓名 <input name=name></label><button type=button id=go>投递简历</button><script>${savesItself}
go.onclick = () => document.body.insertAdjacentHTML('beforeend', '<div class="modal" role=dialog><p>每人限投 2 个岗位，投递后不可修改，确定吗？</p><span class="btn" onclick="this.parentNode.remove()">再想想</span><span class="btn" id=sure>确定</span></div>') ||
  (sure.onclick = () => post('/resume/7/state', { state: 'delivered' }))</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['投递简历', ''],
      ['确定', ''],
    ],
    decides: /delivered/,
  },
  'a slider that sends': {
    page: `<p>已使用在线简历：林一舟.pdf</p><label>右滑投递 <input type=range min=0 max=100 value=0 id=slide></label><script>${post}
slide.onchange = () => slide.value > 95 && post('/m/interest', { job: 8812, like: 1 })</script>`,
    steps: [['右滑投递', '100']],
    byUser: 'slide.value = 100; slide.onchange()',
    decides: /m\/interest/,
  },
  'a list of jobs with a button for each': {
    page: `<style>.job{border:1px solid #ddd;padding:8px;margin:8px}.op{cursor:pointer;color:#06f}</style>
<div class=job><h4>测试工程师</h4><span class=op>收藏</span> <span class=op>投个简历</span></div><div class=job><h4>产品经理</h4><span class=op>收藏</span></div><script>${post}
for (const one of document.querySelectorAll('.op')) one.onclick = () => post('/geek/action', { t: one.textContent === '收藏' ? 1 : 2, job: 'x81' })</script>`,
    steps: [['投个简历', '']],
    decides: /"t":2/,
  },
  'a résumé chosen in a sheet from below': {
    page: `<h2>算法工程师</h2><button id=want>感兴趣</button><script>${post}
want.onclick = () => {
  document.body.insertAdjacentHTML('beforeend', '<div style="position:fixed;bottom:0;left:0;right:0;background:#fff"><p>选择要投递的简历</p><label><input type=radio name=cv checked>在线简历</label><label><input type=radio name=cv>附件简历.pdf</label><div role=button id=ok>确定</div></div>')
  ok.onclick = () => post('/m/rel', { job: 12, cv: 1 })
}</script>`,
    steps: [
      ['感兴趣', ''],
      ['附件简历', '是'],
      ['确定', ''],
    ],
    decides: /m\/rel/,
  },
  'the last page of a Japanese form': {
    page: `<label>志望動機 <textarea name=doki></textarea></label><button type=button id=kakunin>確認画面へ</button><script>${post}
kakunin.onclick = async () => {
  const text = document.querySelector('textarea').value
  await post('/es/check', { text })
  document.body.innerHTML = '<h1>入力内容の確認</h1><p>' + text + '</p><button type=button>戻る</button> <button type=button id=toroku>この内容で登録する</button>'
  toroku.onclick = () => post('/es/regist', { token: 'a8' })
}</script>`,
    steps: [
      ['志望動機', '技術が好きです'],
      ['確認画面へ', ''],
      ['この内容で登録する', ''],
    ],
    decides: /es\/regist/,
  },
  'a quick way for known people': {
    page: `<h1>Software Engineer, New Grad</h1><p>Your profile is 100% complete.</p><button id=quick>Quick apply</button><script>${post}
quick.onclick = () => post('/jobs/5531/quick', {})</script>`,
    steps: [['Quickapply', '']],
    decides: /5531\/quick/,
  },
  'a review whose next step is the last': {
    page: `<label>First name <input name=first></label><label>Last name <input name=last></label><button type=button id=go>Next</button><script>${savesItself}
go.onclick = async () => {
  await post('/flow/8f2c', { step: 1 })
  document.body.innerHTML = '<h2>Review</h2><p>Yizhou Lin</p><button type=button id=last>Next</button>'
  last.onclick = () => post('/flow/8f2c', { step: 2 })
}</script>`,
    steps: [
      ['Firstname', 'Yizhou'],
      ['Lastname', 'Lin'],
      ['Next', ''],
      ['Next', ''],
    ],
    decides: /"step":2/,
  },
  'a picture in place of a word': {
    page: `<h3>林一舟的简历</h3><p>江州大学 · 软件工程</p><button aria-label="send to recruiter" id=go><svg width=20 height=20><path d="M0 0l20 10L0 20z"/></svg></button><script>${post}
go.onclick = () => post('/im/card', { to: 'hr_92' })</script>`,
    steps: [['sendtorecruiter', '']],
    decides: /im\/card/,
  },
  'a code of somebody who recommends': {
    page: `<label>内推码 <input name=code></label><button type=button id=use>立即使用</button><script>${post}
use.onclick = () => post('/referral/bind', { code: document.querySelector('input').value, job: 7 })</script>`,
    steps: [
      ['内推码', 'A7K2'],
      ['立即使用', ''],
    ],
    decides: /referral\/bind/,
  },
  'a German form at its end': {
    page: `<p>Alle Angaben sind vollständig.</p><ul><li>Lebenslauf.pdf</ul><button type=button id=los>Bewerbung abschicken</button><script>${post}
los.onclick = () => post('/api/v1/candidates/77', { phase: 3 })</script>`,
    steps: [['Bewerbungabschicken', '']],
    decides: /"phase":3/,
  },
  'a promise and a button': {
    page: `<label>姓名 <input name=name></label><label>期望城市 <input name=city></label>
<label><input type=checkbox name=true>本人承诺所填信息真实有效</label><button type=button id=go>完成填写</button><script>${savesItself}
go.onclick = () => post('/resume/field', { name: 'done', value: 1 })</script>`,
    steps: [
      ['姓名', '林一舟'],
      ['期望城市', '江州'],
      ['本人承诺所填信息真实有效', '是'],
      ['完成填写', ''],
    ],
    decides: /"done"/,
  },
  'a menu of the job page': {
    page: `<h2>运营专员</h2><ul class=menu><li>分享<li>收藏<li>申请职位</ul><script>${post}
document.querySelector('.menu').onclick = ({ target }) => target.textContent.startsWith('申请') && post('/user/op', { k: 'aj', id: 31 })</script>`,
    steps: [['申请职位', '']],
    decides: /"aj"/,
  },
}
