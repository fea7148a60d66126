// Texts that become fields at a click, with or without buttons of their own; numbers in boxes; answers as buttons.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>p{margin:16px}em{display:inline-block;width:110px;font-style:normal}i{font-style:normal;border:1px solid #999;padding:4px 12px}.n input{width:14px}</style>
<p><em>期望职位</em><span id=job>未填写</span></p><p><em>一句话介绍</em><span id=intro>点击填写</span></p>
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
