// Options are on the server: a list shows none before two letters, and forgets words that are only typed.
const sent = {}
window.answers = () => sent
const schools = ['江州大学', '江州理工大学', '云山大学', '云山师范学院', '复旦大学']
const subjects = ['软件工程', '计算机科学与技术', '工商管理']
document.body.innerHTML = `<style>.r{margin:20px;display:grid;grid-template-columns:110px 260px}.s2{border:1px solid #aaa;height:30px;line-height:30px;padding:0 8px}.drop{position:absolute;background:#fff;border:1px solid #aaa;width:260px;z-index:9}.drop input{width:240px;margin:6px}.drop div{padding:6px}.tags{border:1px solid #aaa;min-height:30px}.tags b{cursor:pointer;background:#eee;margin:3px;padding:2px 6px}.tags input{border:0;outline:0}</style>
<div class=r><div>毕业学校</div><span class=s2 id=school><span>请选择学校</span></span></div>
<div class=r><div>所学专业</div><input id=major autocomplete=off></div>
<div class=r><div>技能标签</div><div class=tags id=tags role=combobox><input placeholder="输入后按回车添加"></div></div>
<div class=r><div>推荐人工号</div><input id=no></div>`
const box = document.querySelector('#school')
let drop
const close = () => {
  drop?.remove()
  drop = null
}
const open = (at, inside) => {
  close()
  const { left, bottom } = at.getBoundingClientRect()
  drop = document.createElement('div')
  drop.className = 'drop'
  drop.style.cssText = `left:${left}px;top:${bottom + scrollY}px`
  drop.innerHTML = inside
  document.body.append(drop)
}
box.onmousedown = (event) => {
  event.preventDefault()
  open(box, '<input type=search><section><div>请再输入至少 2 个字符</div></section>')
  const [field, list] = drop.children
  field.focus()
  let timer
  field.addEventListener('input', () => {
    clearTimeout(timer)
    if (field.value.length < 2) return
    list.innerHTML = '<div>搜索中...</div>'
    timer = setTimeout(() => {
      const found = schools.filter((one) => one.includes(field.value))
      list.innerHTML =
        found.map((one) => `<div class=o>${one}</div>`).join('') || '<div>未找到结果</div>'
      for (const one of list.querySelectorAll('.o'))
        one.onmouseup = () => {
          sent.school = box.firstElementChild.textContent = one.textContent
          close()
        }
    }, 900)
  })
}
const major = document.querySelector('#major')
let isChosen = false
major.oninput = () => {
  isChosen = false
  const word = major.value
  setTimeout(() => {
    open(
      major,
      subjects
        .filter((one) => word && one.includes(word))
        .map((one) => `<div class=o>${one}</div>`)
        .join(''),
    )
    for (const one of drop.querySelectorAll('.o'))
      one.onmousedown = () => {
        isChosen = true
        sent.major = major.value = one.textContent
        close()
      }
  }, 700)
}
major.onblur = () => {
  if (!isChosen) major.value = ''
}
const tags = document.querySelector('#tags')
sent.tags = []
tags.onkeydown = ({ key, target }) => {
  if (key !== 'Enter' || !target.value) return
  sent.tags.push(target.value)
  target.insertAdjacentHTML('beforebegin', `<b>${target.value}<u>×</u></b>`)
  target.value = ''
}
document.querySelector('#no').onchange = ({ target }) => (sent.no = target.value)
