// A calendar that disables the form behind it, and two months side by side with days chosen already.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:16px}.f input{width:180px}.cal{position:absolute;z-index:5;left:90px;top:130px;background:#fff;border:1px solid #888;display:flex;gap:16px;padding:8px}.cal b,.cal td{cursor:pointer}.cal td{width:28px;text-align:center}.on{background:#26c;color:#fff}</style>
<fieldset><div class=f>可到岗日期 <input id=start readonly></div>
<div class=f>在校时间 <input id=study readonly value="2026-11-03 ~ 2026-12-10"></div>
<div class=f>实习时间 <input id=work placeholder="例如 2027-12-24 ~ 2027-12-31"></div>
<div class=f>姓名 <input id=name></div></fieldset>`
const form = document.querySelector('fieldset')
document.querySelector('#work').onchange = ({ target }) => (sent.work = target.value)
document.querySelector('#name').oninput = ({ target }) => (sent.name = target.value)
const pad = (n) => String(n).padStart(2, '0')
const tell = (d) => `${d.getFullYear()}-${pad(d.getMonth() + 1)}-${pad(d.getDate())}`
function open(field, months, chosen, isOver) {
  form.disabled = true
  const cal = document.createElement('div')
  cal.className = 'cal'
  let at = new Date(2026, 10, 1)
  const month = (offset) => {
    const first = new Date(at.getFullYear(), at.getMonth() + offset, 1)
    const [y, m] = [first.getFullYear(), first.getMonth()]
    const days = new Date(y, m + 1, 0).getDate()
    const cells = Array.from({ length: first.getDay() + days }, (_, i) => {
      const day = new Date(y, m, i - first.getDay() + 1)
      if (i < first.getDay()) return '<td></td>'
      return `<td data-day=${tell(day)} class="${chosen.includes(tell(day)) ? 'on' : ''}">${day.getDate()}</td>`
    })
    const rows = [0, 1, 2, 3, 4, 5].map((w) => `<tr>${cells.slice(w * 7, w * 7 + 7).join('')}</tr>`)
    return `<div><b data-by=-12>«</b> <b data-by=-1>‹</b> ${y}年 ${m + 1}月 <b data-by=1>›</b> <b data-by=12>»</b><table>${rows.join('')}</table></div>`
  }
  const draw = () => (cal.innerHTML = Array.from({ length: months }, (_, i) => month(i)).join(''))
  draw()
  cal.onclick = ({ target }) => {
    const { by, day } = target.dataset
    if (by) at = new Date(at.getFullYear(), at.getMonth() + Number(by), 1)
    if (day) chosen = isOver(chosen, day)
    draw()
    if (!day || chosen.length < months) return
    sent[field.id] = field.value = chosen.join(' ~ ')
    cal.remove()
    form.disabled = false
  }
  document.body.append(cal)
}
document.querySelector('#start').onclick = ({ target }) => open(target, 1, [], (_, day) => [day])
const inOrder = (one, other) => (one < other ? [one, other] : [other, one])
// The first click moves the end, as long as the start stands; the next ones begin anew.
let clicks = 0
document.querySelector('#study').onclick = ({ target }) =>
  open(target, 2, ['2026-11-03', '2026-12-10'], (chosen, day) => {
    clicks += 1
    if (clicks === 1) return inOrder(chosen[0], day)
    return chosen.length === 1 ? inOrder(...chosen, day) : [day]
  })
