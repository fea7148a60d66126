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
}
