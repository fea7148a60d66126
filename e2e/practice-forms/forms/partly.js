// Times as résumés tell them, some without a day: months are enough for some fields, others ask for a
// day that nobody has told. An old calendar is drawn in a frame of its own, for fields that take no keys.
const sent = { birth: '', league: '', party: '' }
window.answers = () => sent
const pad = (n) => String(n).padStart(2, '0')
document.body.innerHTML = `<style>.f{margin:14px;position:relative}.f input{width:220px}.pop{position:absolute;z-index:5;left:90px;top:26px;background:#fff;border:1px solid #888;padding:8px;display:flex;gap:16px}.pop td{width:34px;text-align:center;cursor:pointer}.pop b{cursor:pointer}iframe{position:absolute;z-index:9;border:1px solid #888;background:#fff}</style>
<div class=f>在校时间 <input id=study readonly placeholder=选择年月></div>
<div class=f>项目时间 <input id=project placeholder="如 2024.03-2024.08"></div>
<div class=f>出生日期 <input id=birth type=date></div>
<div class=f>入团日期 <input id=league placeholder=yyyy-MM-dd></div>
<div class=f>入党日期 <input id=party readonly></div>
<div class=f>到岗日期 <input id=start readonly class=Wdate></div>
<div class=f>毕业时间 <input id=end readonly class=Wdate></div>
<div class=f id=work>参加工作日期 ${Array.from('年月日', (unit) => `<input readonly placeholder=${unit} style="width:60px">`).join(' ')}</div>`
for (const id of ['project', 'birth', 'league'])
  document.getElementById(id).onchange = ({ target }) => (sent[id] = target.value)

/** A box below its field, closed by a press elsewhere. */
function pop(field, draw) {
  field.onclick = () => {
    if (field.parentNode.querySelector('.pop')) return
    const box = document.createElement('div')
    box.className = 'pop'
    field.after(box)
    draw(box)
  }
  document.addEventListener('mousedown', ({ target }) => {
    if (!field.parentNode.contains(target)) field.parentNode.querySelector('.pop')?.remove()
  })
}
const keep = (field, value) => {
  sent[field.id] = field.value = value
  field.parentNode.querySelector('.pop')?.remove()
}
const table = (cells, wide) =>
  `<table>${Array.from({ length: Math.ceil(cells.length / wide) }, (_, at) => `<tr>${cells.slice(at * wide, at * wide + wide).join('')}</tr>`).join('')}</table>`

// Two years of months side by side, the first press for the start and the second for the end.
const study = document.getElementById('study')
pop(study, (box) => {
  let year = 2026
  const chosen = []
  const months = (of) =>
    table(
      Array.from({ length: 12 }, (_, at) => `<td data-month=${of}-${pad(at + 1)}>${at + 1}月</td>`),
      4,
    )
  const draw = () => {
    box.innerHTML = [0, 1]
      .map((next) => {
        const arrows = next ? ['', '<b data-by=1>»</b>'] : ['<b data-by=-1>«</b>', '']
        return `<div>${arrows[0]} ${year + next}年 ${arrows[1]}${months(year + next)}</div>`
      })
      .join('')
  }
  box.onclick = ({ target }) => {
    const { by, month } = target.dataset
    year += Number(by ?? 0)
    if (month) chosen.push(month)
    if (chosen.length === 2) keep(study, chosen.join(' ~ '))
    else draw()
  }
  draw()
})

// One list each for the year, the month and the day.
for (const [at, one] of document.querySelectorAll('#work input').entries()) {
  const [first, count] = [
    [2020, 10],
    [1, 12],
    [1, 31],
  ][at]
  one.onclick = () => {
    const list = document.createElement('div')
    list.className = 'pop'
    list.style.cssText = 'display:block;max-height:120px;overflow:auto'
    list.innerHTML = Array.from({ length: count }, (_, by) => `<a>${first + by}</a><br>`).join('')
    list.onclick = ({ target }) => {
      one.value = target.textContent
      list.remove()
      sent.work = Array.from(document.querySelectorAll('#work input'), ({ value }) => value).join(
        '-',
      )
    }
    one.after(list)
  }
}

const daysOf = (year, month) => {
  const first = new Date(year, month - 1, 1).getDay()
  const days = new Date(year, month, 0).getDate()
  return Array.from({ length: first + days }, (_, at) =>
    at < first ? '<td></td>' : `<td data-day=${at - first + 1}>${at - first + 1}</td>`,
  )
}
const party = document.getElementById('party')
pop(party, (box) => {
  const at = new Date(2026, 10, 1)
  const draw = () => {
    const [year, month] = [at.getFullYear(), at.getMonth() + 1]
    box.innerHTML = `<div><b data-by=-12>«</b> <b data-by=-1>‹</b> ${year}年 ${month}月 <b data-by=1>›</b> <b data-by=12>»</b>${table(daysOf(year, month), 7)}</div>`
  }
  box.onclick = ({ target }) => {
    const { by, day } = target.dataset
    if (day) keep(party, `${at.getFullYear()}-${pad(at.getMonth() + 1)}-${pad(day)}`)
    at.setMonth(at.getMonth() + Number(by ?? 0))
    if (!day) draw()
  }
  draw()
})

// One frame for all such fields, with the year and the month in fields of its own.
const frame = document.createElement('iframe')
frame.width = 210
frame.height = 220
frame.hidden = true
document.body.append(frame)
let field
let at = new Date(2026, 10, 1)
function drawFrame() {
  const [year, month] = [at.getFullYear(), at.getMonth() + 1]
  const page = frame.contentDocument
  page.body.innerHTML = `<style>body{margin:4px;font-size:12px}td{width:26px;text-align:center;cursor:pointer}input{width:50px;text-align:center}a{cursor:pointer}</style>
<div><a data-by=-12>&lt;&lt;</a> <a data-by=-1>&lt;</a> <input id=m value=${month}月> <input id=y value=${year}> <a data-by=1>&gt;</a> <a data-by=12>&gt;&gt;</a></div>
<table><tr>${Array.from('日一二三四五六', (one) => `<th>${one}</th>`).join('')}</tr></table>${table(daysOf(year, month), 7)}
<div><input type=button value=清空> <input type=button value=今天></div>`
  page.onclick = ({ target }) => {
    const { by, day } = target.dataset
    if (by) at = new Date(year, month - 1 + Number(by), 1)
    if (by) drawFrame()
    if (!day) return
    sent[field.id] = field.value = `${year}-${pad(month)}-${pad(day)}`
    frame.hidden = true
  }
  page.getElementById('y').onchange = ({ target }) => {
    at = new Date(Number(target.value), month - 1, 1)
    drawFrame()
  }
  page.getElementById('m').onchange = ({ target }) => {
    at = new Date(year, parseInt(target.value, 10) - 1, 1)
    drawFrame()
  }
}
for (const one of document.querySelectorAll('.Wdate'))
  one.onclick = () => {
    field = one
    const { left, bottom } = one.getBoundingClientRect()
    Object.assign(frame.style, { left: `${left}px`, top: `${bottom + scrollY}px` })
    frame.hidden = false
    drawFrame()
  }
document.addEventListener('mousedown', ({ target }) => {
  if (!target.matches('.Wdate')) frame.hidden = true
})
