// Texts that become fields at a click, with or without buttons of their own, or to search a list by; numbers in boxes;
// answers as buttons.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>p{margin:16px}em{display:inline-block;width:110px;font-style:normal}i{font-style:normal;border:1px solid #999;padding:4px 12px}.n input{width:14px}
#menu{position:absolute;background:#fff;border:1px solid}#menu div{position:relative;padding:6px 20px;cursor:pointer}#menu u{position:absolute;inset:0}</style>
<p><em>期望职位</em><span id=job>未填写</span></p><p><em>政治面貌</em><span id=politics style="cursor:pointer">请选择</span></p>
<p><em>一句话介绍</em><span id=intro>点击填写</span></p>
<p class=n><em>身份证号</em>${'<input maxlength=1>'.repeat(18)}</p>
<p><em>是否党员</em><button type=button>是</button><button type=button>否</button></p>
<p><em>导师姓名</em><input list=all id=tutor><datalist id=all><option>王老师<option>李老师</datalist></p>`
for (const id of ['job', 'intro']) {
  const text = document.querySelector(`#${id}`)
  text.onclick = () => {
    const edit = document.createElement('span')
    edit.innerHTML = id === 'job' ? '<input>' : '<textarea></textarea> <i>保存</i> <i>取消</i>'
    const [field, keep] = edit.children
    const end = (isKept) => {
      if (isKept) sent[id] = text.textContent = field.value
      edit.replaceWith(text)
    }
    text.replaceWith(edit)
    field.focus()
    if (keep) {
      keep.onclick = () => end(true)
      edit.lastElementChild.onclick = () => end(false)
    } else field.onblur = () => edit.isConnected && end(true)
  }
}
const boxes = document.querySelectorAll('.n input')
for (const [at, box] of boxes.entries())
  box.oninput = () => {
    boxes[at + 1]?.focus()
    sent.id = Array.from(boxes, ({ value }) => value).join('')
  }
for (const button of document.querySelectorAll('button'))
  button.onclick = () => {
    for (const one of document.querySelectorAll('button'))
      one.style.background = one === button ? '#26c' : ''
    sent.party = button.textContent
  }
document.querySelector('#tutor').onchange = ({ target }) => (sent.tutor = target.value)
const politics = document.querySelector('#politics')
const menu = document.createElement('div')
menu.id = 'menu'
// A layer above each option colours it.
const offer = (typed) =>
  (menu.innerHTML = ['中共党员', '共青团员', '群众']
    .filter((one) => one.includes(typed))
    .map((one) => `<div><u></u><span>${one}</span></div>`)
    .join(''))
const close = () => {
  menu.remove()
  politics.textContent = sent.politics ?? '请选择'
}
politics.onclick = () => {
  if (menu.isConnected) return
  politics.innerHTML = '<input>'
  politics.firstChild.oninput = ({ target }) => offer(target.value)
  politics.firstChild.focus()
  offer('')
  politics.after(menu)
}
menu.onclick = ({ target }) => {
  sent.politics = target.closest('#menu div').textContent
  close()
}
document.addEventListener('mousedown', ({ target }) => {
  if (menu.isConnected && !politics.contains(target) && !menu.contains(target)) close()
})
