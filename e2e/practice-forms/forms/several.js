// One answer for several fields: months with a box for 至今, a box for 长期, a birthday in three numbers, a sum from
// one list to the next; windows that an icon opens, with a list of the browser's own or a count on the last button.
const sent = {}
window.answers = () => sent
const field = (name, inner) => `<div class=f><span>${name}</span>${inner}</div>`
const list = (name) =>
  `<select name=${name}><option value="">请选择</option>${['6K', '8K', '10K', '12K'].map((one) => `<option>${one}</option>`).join('')}</select>`
document.body.innerHTML = `<style>.f{margin:14px}.f>span:first-child{display:inline-block;width:120px}.pop{position:absolute;left:220px;width:240px;background:#fff;border:2px solid #369;z-index:2}.pop b{display:block;padding:5px;font-weight:400;cursor:pointer}.box{border:1px solid #999;padding:3px 40px 3px 8px;cursor:pointer}svg{cursor:pointer;vertical-align:middle}</style>
${field('在职时间', '<input type=month name=from> - <input type=month name=to> <label><input type=checkbox name=now>至今</label>')}
${field('证件有效期至', '<input type=date name=until> <label><input type=checkbox name=always>长期</label>')}
${field('出生日期', '<input name=year size=4>年<input name=month size=2>月<input name=day size=2>日')}
${field('期望月薪', `${list('least')} 至 ${list('most')}`)}
${field('籍贯', '<input readonly id=home><svg width=16 height=16><circle cx=8 cy=8 r=6 /></svg> <a href="javascript:;">清空</a>')}
${field('专业技能', '<span class=box id=skills>请选择</span>')}`
for (const one of document.querySelectorAll('[name]'))
  one.onchange = () => (sent[one.name] = one.type === 'checkbox' ? one.checked : one.value)

function pop(at, html) {
  const box = document.createElement('div')
  box.className = 'pop'
  box.innerHTML = html
  at.parentElement.append(box)
  return box
}
document.addEventListener('mousedown', ({ target }) => {
  if (!target.closest('.pop')) document.querySelector('.pop')?.remove()
})
const home = document.getElementById('home')
home.nextElementSibling.onclick = () => {
  const names = ['江南省', '北河省', '云南省'].map((one) => `<option>${one}</option>`)
  const box = pop(
    home,
    `请选择 <i>关闭</i><select size=4>${names.join('')}</select><button type=button>确 定</button>`,
  )
  box.querySelector('i').onclick = () => box.remove()
  box.querySelector('button').onclick = () => {
    sent.home = home.value = box.querySelector('select').value
    box.remove()
  }
}
const skills = document.getElementById('skills')
skills.onclick = () => {
  const chosen = new Set()
  const box = pop(skills, '<div></div><button type=button></button>')
  const draw = () => {
    const all = ['Excel', 'Python', 'SQL'].map(
      (one) => `<b>${one}${chosen.has(one) ? ' ✓' : ''}</b>`,
    )
    box.firstElementChild.innerHTML = all.join('')
    box.lastElementChild.textContent = `完成(${chosen.size})`
  }
  draw()
  box.firstElementChild.onclick = ({ target }) => {
    chosen.add(target.textContent.replace(' ✓', ''))
    draw()
  }
  box.lastElementChild.onclick = () => {
    sent.skills = [...chosen]
    skills.textContent = sent.skills.join('、')
    box.remove()
  }
}
