// Fields that write what is typed in their own way, one key at a time, or drop what comes at once.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `
<style>p{margin:16px 30px} span{display:inline-block;width:120px}</style>
<p><span>手机号码</span><input id="phone"></p>
<p><span>身份证号</span><input id="card" maxlength="18"></p>
<p><span>出生日期</span><input id="birthday" placeholder="YYYY/MM/DD"></p>
<p><span>期望薪资</span><input id="pay"> 元/月</p>
<p><span>英文姓名</span><input id="english"></p>
<p><span>微信号</span><input id="wechat"></p>
<p><span>标签</span><input id="tags" placeholder="输入后按空格"><em></em></p>`
const at = (id) => document.getElementById(id)
const group = (text, sizes) => {
  const parts = []
  for (const size of sizes) {
    if (text) parts.push(text.slice(0, size))
    text = text.slice(size)
  }
  return parts
}
at('phone').oninput = ({ target }) => {
  sent.phone = target.value.replace(/\D/g, '').slice(0, 11)
  target.value = group(sent.phone, [3, 4, 4]).join(' ')
}
at('card').oninput = ({ target }) => {
  target.value = target.value.toUpperCase()
  sent.card = target.value
}
// Takes digits only as keys and puts in the slashes itself.
at('birthday').onkeydown = (event) => {
  event.preventDefault()
  const digits = at('birthday').value.replace(/\D/g, '')
  const next =
    event.key === 'Backspace'
      ? digits.slice(0, -1)
      : /^\d$/.test(event.key)
        ? digits + event.key
        : digits
  at('birthday').value = group(next.slice(0, 8), [4, 2, 2]).join('/')
  sent.birthday = at('birthday').value
}
at('birthday').onbeforeinput = (event) => event.preventDefault()
at('pay').onblur = ({ target }) => {
  sent.pay = Number(target.value.replace(/\D/g, ''))
  target.value = sent.pay.toLocaleString('en-US')
}
at('english').onkeyup = ({ target }) => (sent.english = target.value)
at('wechat').onchange = ({ target }) => (sent.wechat = target.value)
const tags = []
at('tags').onkeydown = (event) => {
  if (event.key !== ' ') return
  event.preventDefault()
  tags.push(event.target.value)
  event.target.nextElementSibling.textContent = tags.join('，')
  event.target.value = ''
  sent.tags = tags
}
