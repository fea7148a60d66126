// Each field refuses a wrong answer in a way of its own: beside itself in grey, for a moment over the page,
// at its head, after a while, by its frame alone, or by writing what it likes better.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>body{font:14px sans-serif}p{margin:16px;height:24px}ul{min-height:20px;color:#c00}.toast{position:fixed;top:45%;left:45%;padding:12px;background:#333;color:#fff}.tip{position:absolute;background:#000;color:#fff}.wrong{border:1px solid #e4393c}</style><ul></ul>`
const add = (id, caption, check, field = '<input>') => {
  const row = document.createElement('p')
  row.innerHTML = `${caption} ${field}`
  document.body.append(row)
  const input = row.querySelector('input, select')
  input.addEventListener('change', () => (sent[id] = input.checked || input.value))
  input.addEventListener('blur', () => check?.(input, row))
  return input
}
const isPhone = ({ value }) => /^1\d{10}$/.test(value)
const over = (text, look = 'toast') => {
  const layer = document.createElement('div')
  layer.className = look
  layer.textContent = text
  document.body.append(layer)
  setTimeout(() => layer.remove(), 900)
  return layer
}
const beside = (row, text, colour) => {
  row.querySelector('i')?.remove()
  row.insertAdjacentHTML('beforeend', `<i style="color:${colour}">${text}</i>`)
}

// It says how it is to be written as soon as it is entered, and that it is kept.
const name = add('name', '姓名', () => over('草稿已自动保存'))
name.onfocus = () => (over('请填写真实姓名，不得使用昵称', 'tip').style.top = '70px')
add('grey', '本人手机', (one, row) => beside(row, isPhone(one) ? '' : '请输入正确的号码', '#666'))
add('toast', '家庭电话', (one) => isPhone(one) || over('应为11位数字'))
add('alert', '紧急电话', (one) => isPhone(one) || alert('号码不对'))
add('head', '身份证号', ({ value }) => {
  const text = value.length === 18 ? '' : '<li>身份证号：应为18位</li>'
  document.querySelector('ul').innerHTML = text
})
add('late', '电子邮箱', ({ value }) =>
  fetch(`/answers?mail=${value}`).finally(() =>
    setTimeout(() => value.includes('qq') && over('该邮箱已被注册'), 500),
  ),
)
add('frame', '邮政编码', (one) => (one.className = /^\d{6}$/.test(one.value) ? '' : 'wrong'))
add('digits', '绩点').oninput = ({ target }) => (target.value = target.value.replace(/\D/g, ''))
add('default', '班级', (one) =>
  setTimeout(() => (one.value = one.value.endsWith('班') ? one.value : '未分班'), 300),
)
const box = add('move', '服从调剂', null, '<input type=checkbox>')
box.onchange = () => setTimeout(() => over('该岗位不支持调剂') && (box.checked = false), 400)
const text = add('text', '一句话', null, '<input><small>0/10</small>')
text.oninput = () => (text.nextElementSibling.textContent = `${text.value.length}/10`)
