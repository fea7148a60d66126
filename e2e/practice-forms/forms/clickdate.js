// Days are only clicked: no field, arrows of plain letters, one listener for the whole calendar.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:20px;position:relative}.v{display:inline-block;border-bottom:1px solid #888;min-width:160px;height:24px}.cal{position:absolute;z-index:5;background:#fff;border:1px solid #888;padding:6px;left:90px;top:30px}.cal td{width:30px;text-align:center}.out{color:#bbb}</style>
<div class=f><span>出生日期</span> <span class=v id=birth></span></div>
<div class=f><span>可到岗日期</span> <span class=v id=start>选择日期</span></div>
<div class=f><span>毕业时间</span> <span class=v id=end></span></div>`
const pad = (n) => String(n).padStart(2, '0')
for (const kind of ['birth', 'start', 'end']) {
  const box = document.querySelector(`#${kind}`)
  let at = new Date(2026, 11, 1)
  let cal
  const draw = () => {
    const [y, m] = [at.getFullYear(), at.getMonth()]
    const first = new Date(y, m, 1)
    const cells = Array.from({ length: 42 }, (_, i) => new Date(y, m, 1 - first.getDay() + i))
    const head =
      kind === 'birth'
        ? `<select class=y>${Array.from({ length: 60 }, (_, i) => `<option ${1970 + i === y ? 'selected' : ''}>${1970 + i}</option>`).join('')}</select><select class=m>${Array.from({ length: 12 }, (_, i) => `<option value=${i} ${i === m ? 'selected' : ''}>${i + 1}月</option>`).join('')}</select>`
        : `<b data-by=-1>&lt;</b> ${y} / ${pad(m + 1)} <b data-by=1>&gt;</b>`
    cal.innerHTML = `<div>${head}</div><table><tr>${Array.from('日一二三四五六')
      .map((d) => `<th>${d}</th>`)
      .join('')}</tr>${[0, 1, 2, 3, 4, 5]
      .map(
        (w) =>
          `<tr>${cells
            .slice(w * 7, w * 7 + 7)
            .map(
              (d) =>
                `<td class="${d.getMonth() === m ? '' : 'out'}" data-d="${d.getFullYear()}-${pad(d.getMonth() + 1)}-${pad(d.getDate())}">${d.getDate()}</td>`,
            )
            .join('')}</tr>`,
      )
      .join('')}</table>`
  }
  box.onclick = () => {
    if (cal) return
    cal = document.createElement('div')
    cal.className = 'cal'
    box.parentNode.append(cal)
    draw()
    cal.addEventListener('change', () => {
      at = new Date(cal.querySelector('.y').value, cal.querySelector('.m').value, 1)
      draw()
    })
    cal.addEventListener('click', ({ target }) => {
      if (target.dataset.by) {
        at = new Date(at.getFullYear(), at.getMonth() + Number(target.dataset.by), 1)
        draw()
      }
      if (!target.dataset.d) return
      sent[kind] = box.textContent = target.dataset.d
      cal.remove()
      cal = null
    })
  }
}
