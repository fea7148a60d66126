// A small form among all that a site draws like fields: a menu, filters, a list of jobs, a tree and parts
// that fold out. It tells screen readers what a search has found, and its calendar keeps its own field shut.
const sent = {}
window.answers = () => sent
const boxes = (name, texts) =>
  texts.map((text) => `<div class="${name}">${text}<i></i></div>`).join('')
document.body.innerHTML = `
<style>
  section { display: flex; gap: 8px; margin: 12px }
  .menu, .filter, .list, .job, .branch, .fold { border: 1px solid #ccc; padding: 6px 12px; cursor: pointer; width: 160px }
  .branch, .fold, .job { width: 400px }
  i { float: right; width: 7px; height: 7px; border: solid #999; border-width: 0 1px 1px 0; transform: rotate(45deg) }
  .heard { position: absolute; width: 1px; height: 1px; overflow: hidden; clip: rect(0 0 0 0); white-space: nowrap }
  #calendar { position: absolute; padding: 6px; border: 1px solid #999; background: #fff }
  td, #calendar b { padding: 2px 8px; cursor: pointer }
</style>
<section>${boxes('menu', ['校园招聘', '社会招聘'])}</section>
<section><span>筛选</span>${boxes('filter', ['工作地点', '招聘类别：校招'])}</section>
<h3>在招职位</h3>${boxes('job', ['产品经理', '数据分析师'])}
<h3>职位类别</h3>${boxes('branch', ['技术', '产品'])}
${boxes('fold', ['<b>当前阶段</b> 简历筛选'])}
<form>
  <p>姓名 <input name="name"></p>
  <p>毕业院校 <input name="school"></p><div class="heard" role="status" aria-live="assertive"></div>
  <p>可面试日期 <input name="meeting"></p>
  <p>到岗日期 <input name="start" disabled> <button type="button">选择</button></p>
  <div>意向城市 <div class="list">上海<i></i></div></div>
</form>
<div id="calendar" hidden><b>‹</b><span></span><b>›</b><table></table></div>`
const [form] = document.forms
form.oninput = ({ target }) => (sent[target.name] = target.value)
form.school.addEventListener('input', () => {
  document.querySelector('.heard').textContent =
    '1 result is available, use up and down arrow keys to navigate. 必须选择其中一项'
})
const calendar = document.querySelector('#calendar')
const [back, forth] = calendar.querySelectorAll('b')
const month = new Date(2027, 5, 1)
let field
function draw() {
  const [year, at] = [month.getFullYear(), month.getMonth()]
  calendar.querySelector('span').textContent = `${year}年${at + 1}月`
  const days = new Date(year, at + 1, 0).getDate()
  const cells = [
    ...Array(month.getDay()).fill(''),
    ...Array.from({ length: days }, (_, day) => day + 1),
  ]
  const weeks = Array.from({ length: Math.ceil(cells.length / 7) }, (_, week) =>
    cells.slice(week * 7, week * 7 + 7),
  )
  const rows = ['日一二三四五六'.split(''), ...weeks]
  calendar.querySelector('table').innerHTML = rows
    .map((row) => `<tr>${row.map((cell) => `<td>${cell}</td>`).join('')}</tr>`)
    .join('')
}
function open(one) {
  field = one
  field.disabled = true
  const { x, bottom } = field.getBoundingClientRect()
  Object.assign(calendar.style, { left: `${x}px`, top: `${bottom + scrollY}px` })
  calendar.hidden = false
  draw()
}
function close() {
  calendar.hidden = true
  form.meeting.disabled = false
}
form.meeting.onfocus = () => open(form.meeting)
form.querySelector('button').onclick = () => open(form.start)
for (const [button, by] of [
  [back, -1],
  [forth, 1],
])
  button.onclick = () => {
    month.setMonth(month.getMonth() + by)
    draw()
  }
calendar.querySelector('table').onclick = ({ target }) => {
  if (!Number(target.textContent)) return
  const parts = [month.getFullYear(), month.getMonth() + 1, target.textContent]
  field.value = parts.map((part) => String(part).padStart(2, '0')).join('-')
  sent[field.name] = field.value
  close()
}
document.addEventListener('mousedown', ({ target }) => {
  if (!calendar.contains(target) && !target.matches('button')) close()
})
