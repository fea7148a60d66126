// One caption for two fields, of which a list says by a pale prompt alone what it is for; a timetable whose rows
// are headed by hours; and the box of a window that is closed.
const sent = { level: '' }
document.body.innerHTML = `<style>
.f{margin:20px;display:flex;gap:10px;align-items:center}.s{position:relative;width:140px;height:30px;border:1px solid #999;color:#222}
.s input{position:absolute;inset:0;border:0;background:none;color:#222;width:120px}.s span{position:absolute;left:8px;top:5px;pointer-events:none}.s .p{color:#bbb}
.l{position:absolute;top:30px;left:0;width:140px;background:#fff;border:1px solid #999;z-index:2}.l div{padding:4px}
</style>
<div style="display:none"><label><input type=checkbox id=closed> 我已知悉并同意</label></div>
<form onsubmit="return false">
<div class=f><label>学历 / 专业</label><div class=s><span class=p>学历</span><input role=combobox readonly id=level aria-expanded=false></div><input placeholder=专业 name=major></div>
<table border=1><tr><th></th><th>周一</th><th>周二</th></tr>${['8:00-11:30', '13:30-17:00'].map((time) => `<tr><th>${time}</th>${['周一', '周二'].map((day) => `<td><input type=checkbox name=free value="${day} ${time}"></td>`).join('')}</tr>`).join('')}</table>
</form>`
const level = document.querySelector('#level')
level.onclick = () => {
  if (document.querySelector('.l')) return
  const list = document.createElement('div')
  list.className = 'l'
  list.setAttribute('role', 'listbox')
  list.innerHTML = ['大专', '本科'].map((one) => `<div role=option>${one}</div>`).join('')
  list.onclick = ({ target }) => {
    sent.level = target.textContent
    Object.assign(level.previousElementSibling, { textContent: sent.level, className: '' })
    list.remove()
  }
  level.parentElement.append(list)
}
window.answers = () => {
  const data = new FormData(document.forms[0])
  return { ...sent, major: data.get('major'), free: data.getAll('free') }
}
