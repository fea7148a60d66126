// Calendars: years that lie over the days, arrows alone for decades, arrows whose words are hidden.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>
.f{margin:16px;position:relative;width:300px}.cal{position:absolute;z-index:5;left:70px;top:26px;width:238px;height:230px;background:#fff;border:1px solid #888}
.cal b,.cal button{cursor:pointer;font-weight:400}.cal header{display:flex;justify-content:space-between;padding:6px}.cal td{width:32px;text-align:center;cursor:pointer}.out{color:#bbb}
.over{position:absolute;inset:28px 0 0;background:#fff;display:grid;grid-template-columns:repeat(4,1fr)}.over b{align-self:center;text-align:center}
.word button{width:22px;height:22px;border:0;background:#ddd;overflow:hidden;text-indent:-9999px;white-space:nowrap}</style>
<div class=f>出生日期 <input id=covered readonly></div>
<div class=f>入党日期 <input id=arrows readonly></div>
<div class=f>入团日期 <input id=word readonly></div>`
const pad = (n) => String(n).padStart(2, '0')
const grid = (items) => `<div class=over>${items.join('')}</div>`
for (const field of document.querySelectorAll('input')) {
  const kind = field.id
  let at = new Date(2026, 11, 1)
  let cal
  const turn = (months) => {
    at = new Date(at.getFullYear(), at.getMonth() + months, 1)
    draw()
  }
  const draw = (over = '') => {
    const [y, m] = [at.getFullYear(), at.getMonth()]
    const first = new Date(y, m, 1).getDay()
    const cells = Array.from({ length: 42 }, (_, i) => new Date(y, m, 1 - first + i))
    const day = (d) =>
      `<td class="${d.getMonth() === m ? '' : 'out'}" data-day="${d.getFullYear()}-${pad(d.getMonth() + 1)}-${pad(d.getDate())}">${d.getDate()}</td>`
    const week = (w) =>
      `<tr>${cells
        .slice(w * 7, w * 7 + 7)
        .map(day)
        .join('')}</tr>`
    const arrow = (by, sign, word) =>
      kind === 'word'
        ? `<button type=button data-by=${by}>${word}</button>`
        : `<b data-by=${by}>${sign}</b>`
    cal.className = `cal ${kind}`
    cal.innerHTML = `<header>${arrow(-1, '‹', '上月')}<b class=title>${y}年${m + 1}月</b>${arrow(1, '›', '下月')}</header><table>${[0, 1, 2, 3, 4, 5].map(week).join('')}</table>${over}`
  }
  field.onclick = () => {
    if (cal) return
    cal = document.createElement('div')
    field.after(cal)
    draw()
    cal.onclick = ({ target }) => {
      const { by, day, year, month } = target.dataset
      if (by) turn(Number(by))
      if (kind === 'covered' && target.matches('.title')) {
        const from = at.getFullYear() - 15
        draw(
          grid(
            Array.from(
              { length: 28 },
              (_, i) => `<b data-year=${from - 8 + i}>${from - 8 + i}</b>`,
            ),
          ),
        )
      }
      if (year) {
        at = new Date(Number(year), at.getMonth(), 1)
        draw(grid(Array.from({ length: 12 }, (_, i) => `<b data-month=${i}>${i + 1}月</b>`)))
      }
      if (month) {
        at = new Date(at.getFullYear(), Number(month), 1)
        draw()
      }
      if (!day) return
      sent[kind] = field.value = day
      cal.remove()
      cal = undefined
    }
  }
}
