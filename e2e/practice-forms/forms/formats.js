// What only a section's heading or the room in a field says of how times are to be written; a year and a month in a
// drawn list each, with 至今 among the years; a calendar with the feasts below its days, its days grey until 2027,
// and a list of whole hours.
const sent = { work: ['2019年', '5月', '2020年', '8月'] }
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:16px;position:relative}b{display:inline-block;width:120px;font-weight:400}u{display:inline-block;width:80px;border:1px solid #999;padding:3px;text-decoration:none;cursor:pointer;position:relative}.pop{position:absolute;z-index:9;left:0;top:26px;background:#fff;border:1px solid #999;max-height:150px;overflow:auto}.cal{position:absolute;z-index:9;left:120px;background:#fff;border:1px solid #999}td{width:44px;text-align:center;cursor:pointer}td i{display:block;font-size:10px}</style>
<h3>学习经历（填至大专，起止年月格式：2020.09-2024.06）</h3>
<div class=f><b>起止年月</b><input id=study></div><div class=f><b>学校</b><input id=school></div>
<h3>其他</h3>
<div class=f><b>出生年月日</b><input id=birth maxlength=8></div>
<div class=f><b>身份证有效期</b><input id=card placeholder="如：20200101-20400101"></div>
<div class=f id=work><b>工作时间</b>${sent.work.map((one) => `<u>${one}</u>`).join(' ')}</div>
<div class=f><b>面试时间</b><input id=meeting readonly></div>`
for (const id of ['study', 'school', 'birth', 'card'])
  document.getElementById(id).oninput = ({ target }) => (sent[id] = target.value)

const count = (length, write) => Array.from({ length }, (_, at) => write(at))
const close = () => document.querySelector('.pop, .cal')?.remove()
document.addEventListener('mousedown', ({ target }) => target.closest('.pop, .cal') || close())
for (const [at, list] of document.querySelectorAll('u').entries())
  list.onclick = ({ target }) => {
    if (target !== list) {
      close()
      sent.work[at] = list.textContent = target.textContent
      return
    }
    const texts = at % 2 ? count(12, (by) => `${by + 1}月`) : count(15, (by) => `${2030 - by}年`)
    if (at === 2) texts.unshift('至今')
    list.insertAdjacentHTML(
      'beforeend',
      `<span class=pop>${texts.map((one) => `<div>${one}</div>`).join('')}</span>`,
    )
  }

const meeting = document.getElementById('meeting')
meeting.onclick = () => {
  const at = new Date(2026, 11, 1)
  let day
  const cal = document.createElement('div')
  cal.className = 'cal'
  const draw = () => {
    const [year, month] = [at.getFullYear(), at.getMonth()]
    const days = count(new Date(year, month + 1, 0).getDate(), (by) => by + 1)
    const cells = [...count(at.getDay(), () => ''), ...days]
    const rows = count(
      Math.ceil(cells.length / 7),
      (row) =>
        `<tr>${cells
          .slice(row * 7, row * 7 + 7)
          .map(
            (one) =>
              `<td class="${year < 2027 ? 'disabled' : ''}">${one}<i>${one && ['元旦', '初二', '小寒'][one % 3]}</i></td>`,
          )
          .join('')}</tr>`,
    )
    cal.innerHTML = `<a>‹</a> <span>${year}年${month + 1}月</span> <a>›</a><table>${rows.join('')}</table><select><option>09:00</option><option>14:30</option></select> <button type=button>确定</button>`
    const [back, on] = cal.querySelectorAll('a')
    back.onclick = () => draw(at.setMonth(month - 1))
    on.onclick = () => draw(at.setMonth(month + 1))
    cal.querySelector('table').onclick = ({ target }) =>
      year > 2026 &&
      (day = `${year}-${month + 1}-${parseInt(target.closest('td').textContent, 10)}`)
    cal.querySelector('button').onclick = () => {
      sent.meeting = meeting.value = `${day} ${cal.querySelector('select').value}`
      close()
    }
  }
  draw()
  meeting.after(cal)
}
