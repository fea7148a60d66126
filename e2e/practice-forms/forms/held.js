// What a field shows isn't always what it holds: a place whose word to search by stands there as long as its list is
// open, exams called by letters, ranges of pay, a switch that people answer with 有, months written as one number,
// lists that are built anew at each choice, and an editor in a frame behind its tools.
const sent = {}
window.answers = () => sent
const places = {
  浙江省: { 杭州市: ['西湖区', '余杭区'], 丽水市: ['莲都区'] },
  江苏省: { 南京市: ['玄武区'], 苏州市: ['姑苏区'] },
}
const row = (name, inner) => `<div class=f><span>${name}</span><div>${inner}</div></div>`
document.body.innerHTML = `<style>.f{margin:14px;display:flex;gap:8px}.f>span{width:110px}.box{display:block;position:relative;border:1px solid #999;width:260px;height:26px}.box em{font-style:normal;color:#555}.box input{border:0;width:120px}.pop{position:absolute;left:130px;background:#fff;border:1px solid #999;display:flex;z-index:3}ul{margin:0;padding:0;list-style:none}li{padding:4px 12px;cursor:pointer}.tools b{padding:0 6px;cursor:pointer}[role=switch]{width:44px;height:22px;border-radius:11px}[aria-checked=true]{background:#26f}</style>
${row('籍贯', '<span class=box id=home><em></em><input role=combobox aria-expanded=false></span>')}
${row('考试名称', '<span class=box id=exam style="cursor:pointer">请选择</span>')}
${row('期望月薪', '<select id=pay><option value="">请选择<option>15-20K<option>20-25K<option>25-30K</select>')}
${row('我有内推码', '<button id=code role=switch aria-checked=false></button>')}
${row('实习时间', '<input id=from maxlength=6 size=7> 至 <input id=to maxlength=6 size=7> <i>格式：202407</i>')}
${row('高考前户籍', '<div id=lists></div>')}
${row('自我评价', '<div class=tools><b>B</b><b>I</b><b>U</b></div><iframe id=about style="width:300px;height:60px"></iframe>')}`
const get = (id) => document.getElementById(id)
const popAt = (box, inner) => {
  const pop = document.createElement('div')
  pop.className = 'pop'
  pop.style.top = `${box.offsetTop + box.offsetHeight + 2}px`
  pop.innerHTML = inner
  document.body.append(pop)
  return pop
}
const list = (names) => `<ul>${names.map((name) => `<li>${name}</li>`).join('')}</ul>`

const [shown, search] = get('home').children
let home
const draw = () => {
  search.hidden = !home
  search.ariaExpanded = String(Boolean(home))
  shown.textContent = sent.home ?? (home ? '' : '请选择省 / 市')
}
const close = () => {
  home?.remove()
  home = undefined
  search.value = ''
  draw()
}
const keep = (...path) => {
  sent.home = path.join(' / ')
  close()
}
get('home').onclick = () => {
  if (home) return
  home = popAt(get('home'), list(Object.keys(places)))
  draw()
  search.focus()
  home.onclick = ({ target }) => {
    const name = target.textContent
    const province = Object.keys(places).find((one) => places[one][name])
    if (province) keep(province, name)
    else if (places[name])
      home.innerHTML = list(Object.keys(places)) + list(Object.keys(places[name]))
  }
}
search.oninput = () => {
  const all = Object.values(places).flatMap((towns) => Object.keys(towns))
  const found = all.filter((town) => town.includes(search.value))
  home.innerHTML = found.length > 0 ? list(found) : '无选项'
}
search.onkeydown = ({ key }) => key === 'Escape' && close()
document.addEventListener('mousedown', ({ target }) => {
  if (!target.closest('.pop')) get('exams')?.remove()
  if (home && !home.contains(target) && !get('home').contains(target)) close()
})
draw()

get('exam').onclick = () => {
  const pop = popAt(get('exam'), list(['CET-4', 'CET-6', 'IELTS']))
  pop.id = 'exams'
  pop.onclick = ({ target }) => {
    sent.exam = get('exam').textContent = target.textContent
    pop.remove()
  }
}
get('pay').onchange = ({ target }) => (sent.pay = target.value)
get('code').onclick = ({ target }) => {
  sent.code = target.ariaChecked !== 'true'
  target.ariaChecked = String(sent.code)
}
for (const id of ['from', 'to']) {
  get(id).onblur = ({ target }) => {
    if (!/^20\d\d(0[1-9]|1[0-2])$/.test(target.value)) target.value = ''
    sent[id] = target.value
  }
}

const chosen = []
function drawLists() {
  const levels = [places, places[chosen[0]] ?? {}, places[chosen[0]]?.[chosen[1]] ?? []]
  const offered = levels.map((level) => (Array.isArray(level) ? level : Object.keys(level)))
  get('lists').innerHTML = offered
    .map(
      (names) =>
        `<select><option value="">请选择${names.map((name) => `<option>${name}`).join('')}</select>`,
    )
    .join(' ')
  for (const [at, select] of [...get('lists').children].entries()) {
    select.value = chosen[at] ?? ''
    select.onchange = () => {
      chosen.splice(at, 3, select.value)
      sent.school = chosen.join('/')
      drawLists()
    }
  }
}
drawLists()

const page = get('about').contentDocument
page.body.contentEditable = 'true'
page.body.oninput = () => (sent.about = page.body.innerText.trim())
