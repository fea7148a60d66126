// Three pages in one, each checked by its button; the next one comes from the server.
const sent = {}
window.answers = () => sent
const pages = [
  `<label>姓名<input name=name></label><label>手机<input name=phone maxlength=11></label><div class=q>性别<span class=o data-v=M>男</span><span class=o data-v=F>女</span></div>`,
  `<label>最高学历<select name=degree><option value="">请选择</option><option value=2>本科</option><option value=3>硕士</option></select></label><label>入学年月<input name=from type=month></label><label>绩点<input name=gpa type=number step=0.01></label>`,
  `<label>为什么选择我们？<textarea name=why></textarea></label><label>最早到岗<input name=start type=date></label>`,
]
document.body.innerHTML = `<style>label,.q{display:block;margin:14px}.o{border:1px solid #aaa;padding:4px 14px;margin:6px;cursor:pointer}.o.sel{background:#cdf}.err{color:red}</style><ol><li>基本信息<li>教育背景<li>补充信息</ol><form></form>`
const form = document.querySelector('form')
function show(at) {
  form.innerHTML = `${pages[at]}<p class=err></p>${at > 0 ? '<button type=button>上一步</button>' : ''}<button>${at < 2 ? '保存并下一步' : '提交申请'}</button>`
  for (const one of form.querySelectorAll('.o'))
    one.onclick = () => {
      for (const each of form.querySelectorAll('.o')) each.classList.toggle('sel', each === one)
      sent.gender = one.dataset.v
    }
  form.onsubmit = (event) => {
    event.preventDefault()
    const data = Object.fromEntries(new FormData(form))
    if (at === 2) window.wasSent = true
    else if (Object.values(data).includes('')) form.querySelector('.err').textContent = '请填写完整'
    else {
      Object.assign(sent, data)
      form.innerHTML = '<p>保存中…</p>'
      setTimeout(() => show(at + 1), 800)
    }
  }
  form.oninput = () => at === 2 && Object.assign(sent, Object.fromEntries(new FormData(form)))
}
show(0)
