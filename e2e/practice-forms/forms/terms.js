// Times in lists and fields of the browser's own: an end that was chosen before, months by their Chinese names, halves
// and quarters of a year, limits, a box for 至今 that is ticked, and a field that takes nothing but a year.
const list = (id, texts, chosen) =>
  `<select id=${id}><option value="">请选择</option>${texts.map((one) => `<option ${one === chosen ? 'selected' : ''}>${one}</option>`).join('')}</select>`
const count = (from, to) => Array.from({ length: to - from + 1 }, (_, at) => `${from + at}`)
const [years, months] = [count(2018, 2030), count(1, 12)]
const rows = {
  工作时间: `${list('from', years)}年${list('since', months)}月 至 ${list('to', years, '2020')}年${list('until', months, '9')}月`,
  入学年月: `${list('entry', years)}${list(
    'autumn',
    Array.from('一二三四五六七八九十', (one) => `${one}月`).concat('十一月', '十二月'),
  )}`,
  毕业学期: list(
    'term',
    ['2026', '2027'].flatMap((year) => [`${year}年上半年`, `${year}年下半年`]),
  ),
  可入职季度: list(
    'quarter',
    Array.from('一二三四', (one) => `2027年第${one}季度`),
  ),
  到岗日期: '<input type=date id=start min=2027-01-01 max=2027-12-31>',
  面试时段: '<input type=datetime-local id=meeting>',
  任职时间:
    '<input type=month id=begin> 至 <input type=month id=end disabled> <label><input type=checkbox id=now checked>至今</label>',
  毕业年份: '<input type=number id=year>',
}
document.body.innerHTML = `<style>div{margin:14px}b{display:inline-block;width:120px;font-weight:400}</style>${Object.entries(
  rows,
)
  .map(([name, fields]) => `<div><b>${name}</b>${fields}</div>`)
  .join('')}`
document.getElementById('now').onchange = ({ target }) =>
  (document.getElementById('end').disabled = target.checked)
window.answers = () =>
  Object.fromEntries(
    Array.from(document.querySelectorAll('select, input'), (one) => [
      one.id,
      one.type === 'checkbox' ? one.checked : one.value,
    ]),
  )
