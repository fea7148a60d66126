// Icons on fields, lists that are only drawn and stay open after a failure, and scales of the same kind.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:20px;position:relative;width:340px}.f input{width:200px;height:26px}.f svg{position:absolute;left:262px;top:6px;width:16px;height:16px;cursor:pointer}.list{position:absolute;left:0;top:30px;width:340px;height:90px;overflow:auto;z-index:4;background:#fff;border:1px solid #999}.list a{display:block;padding:6px;cursor:pointer}.bar{width:300px;height:6px;background:#ddd;margin:20px;position:relative}.bar i{position:absolute;width:18px;height:18px;border-radius:9px;background:#26c;top:-6px;margin-left:-9px;cursor:pointer}</style>
<div class=f>电子邮箱 <input id=mail><svg viewBox="0 0 9 9"><circle cx=4 cy=4 r=4 /></svg></div>
<div class=f><span id=unit>请选择部门</span></div>
<div class=f><b id=caption>最高学历</b> <button id=degree aria-haspopup=listbox aria-labelledby=caption>请选择</button></div>
<div class=f>联系地址 <input id=home></div>
<div class=f>英语水平<div class=bar><i tabindex=0 role=slider aria-label=英语水平 aria-valuemin=0 aria-valuemax=10 aria-valuenow=0></i></div></div>
<div style="height:1600px"></div>`
for (const name of ['mail', 'home'])
  document.getElementById(name).oninput = ({ target }) => (sent[name] = target.value)
document.querySelector('svg').onclick = () => (document.querySelector('#mail').value = '')
let list
function offer(id, names) {
  const opener = document.getElementById(id)
  opener.onclick = () => {
    if (list) return
    list = document.createElement('div')
    list.className = 'list'
    list.innerHTML = names.map((name) => `<a>${name}</a>`).join('')
    list.onclick = ({ target }) => {
      if (target === list) return
      sent[id] = opener.textContent = target.textContent
      list.remove()
      list = undefined
    }
    opener.after(list)
  }
}
offer('unit', ['研发部', '市场部', '财务部'])
offer('degree', ['本科', '硕士', '博士'])
// Opens nothing: it leads the keyboard to its list.
document.querySelector('#caption').onclick = () => document.querySelector('#degree').focus()
document.addEventListener('mousedown', ({ target }) => {
  if (!list || list.contains(target) || target === list.previousElementSibling) return
  list.remove()
  list = undefined
})
const knob = document.querySelector('.bar i')
knob.onkeydown = ({ key }) => {
  const by = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 }[key] ?? 0
  sent.english = Math.min(10, Math.max(0, (sent.english ?? 0) + by))
  knob.setAttribute('aria-valuenow', sent.english)
  knob.style.left = `${sent.english * 10}%`
}
