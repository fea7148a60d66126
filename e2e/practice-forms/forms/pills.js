// Choices drawn side by side without a box: some are on by a class, some by colours alone, some by a
// mark that comes with them; one listener may serve them all. Real boxes stand in a row, too.
const sent = {}
window.answers = () => sent
const row = (id, name, inner) => `<section id=${id}><h4>${name}</h4><div>${inner}</div></section>`
const of = (tag, names, more = '') => names.map((one) => `<${tag} ${more}>${one}</${tag}>`).join('')
document.body.innerHTML = `<style>section{margin:14px;display:flex;align-items:center;gap:12px}h4{width:110px;margin:0;font-weight:400}section div{display:flex;gap:8px}.p{padding:5px 14px;border:1px solid #ccc;border-radius:15px;cursor:pointer;background:#fff}.p.on{border-color:#26c;color:#26c}ul{display:flex;gap:8px;margin:0;padding:0;list-style:none}li{padding:5px 14px;background:#eee}</style>
${row('gender', '性别', of('span', ['男', '女'], 'class=p'))}
${row('city', '意向城市', of('button', ['上海', '杭州', '成都'], 'type=button class=p'))}
${row('skill', '掌握技能', `<ul>${of('li', ['办公软件', '编程', '摄影'])}</ul>`)}
${row('shift', '接受倒班', of('div', ['接受', '不接受'], 'class=p'))}
${row('language', '外语语种', ['英语', '日语', '德语'].map((one) => `<label><input type=checkbox value=${one}>${one}</label>`).join(''))}
${row('move', '服从调剂', of('span', ['是', '否'], 'class=p'))}
${row('party', '是否党员', '<input type=radio name=party value=是>是 <input type=radio name=party value=否>否')}
${row('tags', '兴趣方向', of('a', ['产品', '运营', '市场'], 'class=p'))}`

const each = (id, selector, act) => {
  const all = [...document.querySelectorAll(`#${id} ${selector}`)]
  for (const one of all) one.addEventListener('click', () => act(one, all))
}
// Chosen already, and not given up by another press.
document.querySelector('#gender .p').classList.add('on')
sent.gender = '男'
each('gender', '.p', (one, all) => {
  for (const other of all) other.classList.toggle('on', other === one)
  sent.gender = one.textContent
})
// Several, told by their colours; another press gives them up.
sent.city = []
each('city', '.p', (one) => {
  const isOn = !sent.city.includes(one.textContent)
  sent.city = isOn
    ? [...sent.city, one.textContent]
    : sent.city.filter((city) => city !== one.textContent)
  one.style.background = isOn ? '#26c' : ''
  one.style.color = isOn ? '#fff' : ''
})
// Drawn anew at each press, by one listener for all.
sent.skill = []
const skills = document.querySelector('#skill ul')
skills.onclick = ({ target }) => {
  const name = target.closest('li')?.textContent.replace(' ✓', '')
  if (!name) return
  sent.skill = sent.skill.includes(name)
    ? sent.skill.filter((one) => one !== name)
    : [...sent.skill, name]
  skills.innerHTML = ['办公软件', '编程', '摄影']
    .map((one) => `<li>${one}${sent.skill.includes(one) ? ' ✓' : ''}</li>`)
    .join('')
}
each('shift', '.p', (one, all) => {
  for (const other of all) other.style.background = other === one ? '#cdf' : ''
  sent.shift = one.textContent
})
each('move', '.p', (one, all) => {
  for (const other of all) other.classList.toggle('on', other === one)
  sent.move = one.textContent
})
document.getElementById('party').onchange = ({ target }) => (sent.party = target.value)
sent.language = []
each('language', 'input', (_, all) => {
  sent.language = all.filter(({ checked }) => checked).map(({ value }) => value)
})
sent.tags = []
each('tags', '.p', (one) => {
  one.classList.toggle('on')
  sent.tags = [...document.querySelectorAll('#tags .on')].map((tag) => tag.textContent)
})
