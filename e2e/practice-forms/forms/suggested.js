// Suggestions that come late and say more than what was typed; one that is not taken counts for nothing.
const sent = {}
window.answers = () => sent
const known = {
  school: [
    '江州大学（江南省江州市 · 综合类 · 公办本科 · 国家重点建设）',
    '云山学院（江南省云山市 · 师范类 · 公办本科）',
    '石桥大学（北校区）',
    '石桥大学（南校区）',
  ],
  major: ['软件工程 080902 工学 / 计算机类 / 学制四年 / 授予工学学士', '法学 030101K'],
}
document.body.innerHTML = `<style>p{margin:24px;width:520px;position:relative}input{width:400px;height:28px}div{position:absolute;z-index:3;background:#fff;border:1px solid #999}div a{display:block;padding:6px}</style>
<p>毕业院校 <input id=school></p><p>研究方向 <input id=major></p><p>导师 <input id=tutor></p>`
document.querySelector('#tutor').oninput = ({ target }) => (sent.tutor = target.value)
for (const [name, all] of Object.entries(known)) {
  const field = document.getElementById(name)
  let timer
  field.oninput = () => {
    delete sent[name]
    field.parentNode.querySelector('div')?.remove()
    clearTimeout(timer)
    timer = setTimeout(() => {
      const fit = field.value ? all.filter((one) => one.includes(field.value)) : []
      if (fit.length === 0) return
      const list = document.createElement('div')
      list.innerHTML = fit.map((one) => `<a>${one}</a>`).join('')
      for (const item of list.children)
        item.onmousedown = () => {
          sent[name] = item.textContent
          field.value = item.textContent.split(/[（ ]/)[0]
          list.remove()
        }
      field.after(list)
    }, 600)
  }
  field.onblur = () => field.parentNode.querySelector('div')?.remove()
}

// One list takes what it lacks by a press on its last entry, and forgets a text that was only typed.
document.body.insertAdjacentHTML('beforeend', '<p>实习单位 <input id=firm></p>')
const firm = document.querySelector('#firm')
firm.oninput = () => {
  firm.parentNode.querySelector('div')?.remove()
  const adding = document.createElement('div')
  adding.innerHTML = `<a>没有找到？添加“${firm.value}”</a>`
  adding.onmousedown = () => {
    sent.firm = firm.value
    adding.remove()
  }
  if (firm.value) firm.after(adding)
}
firm.onblur = () => {
  firm.parentNode.querySelector('div')?.remove()
  firm.value = sent.firm ?? ''
}
