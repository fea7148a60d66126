// An old registration as public offices have it: dates and places in several lists of the browser's own, how a
// date is to be written beside its field, and windows that refuse a number as people write it.
const sent = {}
window.answers = () => sent
const row = (name, inner) => `<tr><td align=right>${name}<font color=red>*</font><td>${inner}`
const options = (all) => all.map((one) => `<option>${one}`).join('')
const count = (from, to) => Array.from({ length: to - from + 1 }, (_, at) => from + at)
document.body.innerHTML = `<table cellpadding=6>
${row('出生年月', `<select id=y><option>${options(count(1990, 2008))}</select>年<select id=m><option>${options(count(1, 12))}</select>月<select id=d><option>${options(count(1, 31))}</select>日`)}
${row('实习时间', ['from', 'to'].map((id) => `<select id=${id}Y><option value="">${options(count(2018, 2027))}</select>年<select id=${id}M><option value="">${options(count(1, 12))}</select>月`).join(' 至 '))}
${row('籍贯', '<select id=s1><option value="">省份<option>安徽省<option>江西省</select> <select id=s2><option value="">城市</select> <select id=s3><option value="">区县</select>')}
${row('生源地', '<select id=from><option value="">请选择<option>安徽省<option>江西省</select>')}
${row('毕业时间', '<input id=end size=10> <small>格式：YYYYMM</small>')}
${row('手机', '<input id=tel maxlength=11>')}
${row('体重', '<input id=kg size=5>公斤')}
${row('学历', `<select id=degree><option value="">请选择${options(['硕士研究生毕业', '大学本科毕业', '大学本科肄业', '大学专科毕业'])}</select>`)}
${row('外语等级', `<select id=english>${options(['无', '英语四级', '英语六级', '英语专业八级'])}</select>`)}
${row('特长', '<input id=skill><div>输入后按 Enter 添加</div><div id=skills></div>')}</table>`

const get = (id) => document.getElementById(id)
const places = { 安徽省: { 合肥市: ['蜀山区', '包河区'] }, 江西省: { 南昌市: ['东湖区'] } }
const load = (list, all) => {
  list.length = 1
  setTimeout(() => all.forEach((one) => list.add(new Option(one, one))), 250)
}
get('s1').onchange = () => load(get('s2'), Object.keys(places[get('s1').value]))
get('s2').onchange = () => load(get('s3'), places[get('s1').value][get('s2').value])
get('tel').onblur = ({ target }) => {
  if (/^1\d{10}$/.test(target.value)) return
  target.value = ''
}
document.addEventListener('change', ({ target }) => (sent[target.id] = target.value))
get('skill').onkeydown = ({ key, target }) => {
  if (key !== 'Enter') return
  sent.skills = [...(sent.skills ?? []), target.value]
  get('skills').textContent = sent.skills.join(' ')
  target.value = ''
}
