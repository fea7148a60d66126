// Entries are written in a part of their own, kept by its button, and shown as text afterwards.
const sent = { work: [] }
window.answers = () => sent
const years = Array.from({ length: 12 }, (_, at) => `<option>${2019 + at}</option>`).join('')
const months = Array.from(
  { length: 12 },
  (_, at) => `<option>${String(at + 1).padStart(2, '0')}</option>`,
).join('')
const when = (name) =>
  `<select name=${name}Y><option value="">年</option>${years}</select><select name=${name}M><option value="">月</option>${months}</select>`
document.body.innerHTML = `<style>dl{display:grid;grid-template-columns:120px 1fr;gap:10px;border:1px solid #ddd;padding:10px}dd{margin:0}.e{cursor:pointer;color:#26c}</style><h3>实习经历 <a class=e id=add>＋ 新增</a></h3><div id=done></div><div id=edit></div>
<h3>求职意向</h3><p>意向岗位：<input id=job></p>`
document.querySelector('#job').oninput = ({ target }) => (sent.job = target.value)
document.querySelector('#add').onclick = () => {
  const edit = document.querySelector('#edit')
  edit.innerHTML = `<form><dl><dt>公司名称</dt><dd><input name=company></dd><dt>职位</dt><dd><input name=post></dd><dt>在职时间</dt><dd>${when('from')} 至 ${when('to')} <label><input type=checkbox name=now>至今</label></dd><dt>工作描述</dt><dd><textarea name=text></textarea><small>0/500</small></dd></dl><button>保存</button> <button type=button>取消</button></form>`
  const form = edit.firstElementChild
  form.now.onchange = () => {
    for (const one of [form.toY, form.toM]) one.disabled = form.now.checked
  }
  form.onsubmit = (event) => {
    event.preventDefault()
    const entry = Object.fromEntries(new FormData(form))
    if (!entry.company || !entry.fromY || !entry.fromM) return
    sent.work.push(entry)
    document
      .querySelector('#done')
      .insertAdjacentHTML('beforeend', `<p>已保存 <a class=e>编辑</a> <a class=e>删除</a></p>`)
    edit.innerHTML = ''
  }
}
