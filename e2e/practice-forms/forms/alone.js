// A field and the button that sends it, alone in one box: a click beside the field counts as a press.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>form{margin:24px;padding:20px;border:1px solid #999;width:420px}</style>
<form>内推码 <input id=code> <button>提交</button></form><form>期望城市 <input id=city> <button>提交</button></form>`
for (const form of document.forms) {
  const field = form.querySelector('input')
  field.onchange = () => (sent[field.id] = field.value)
  form.onsubmit = (event) => event.preventDefault()
  form.onclick = ({ target }) => {
    if (target !== field) window.wasSent = true
  }
}
const city = document.querySelector('#city')
// Its suggestions stay until something else is touched.
city.oninput = () => {
  city.parentNode.querySelector('p')?.remove()
  city.insertAdjacentHTML('afterend', '<p>热门城市：江州、云山</p>')
}
city.onblur = () => city.parentNode.querySelector('p')?.remove()
