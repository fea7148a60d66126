// A window that has glided in keeps its transform, and cuts off what is too long for it: its calendar of months is
// pressed all the same, and no wheel; a press beside it closes it. The list of towns beside it is measured far out of sight before it opens, and
// asks for a word: that is no complaint about the field before it.
const sent = { from: '', town: '' }
window.answers = () => sent
const names = '一二三四五六七八九十'.split('').concat('十一', '十二')
document.body.innerHTML = `<style>.w{width:420px;height:560px;overflow:hidden;border:1px solid;margin:40px}.w>div{transform:translateY(0);padding:14px}.c{width:240px;margin-top:240px;border:1px solid;background:#fff}.c ul{margin:0;padding:0;list-style:none}.c li{display:inline-block;width:70px;height:28px;cursor:pointer}.c i{display:inline-block;width:14px;height:14px;border:1px solid;cursor:pointer}#list{position:absolute;background:#fff;border:1px solid;padding:60px 9px 9px}#list b{display:block;cursor:pointer}</style>
<div class=w><div><p>入学年月 <input id=from readonly placeholder=请选择年月></p><p>现居城市 <input id=town></p><div class=c hidden><i></i> <span></span> <i></i><ul>${names.map((name) => `<li>${name}月</li>`).join('')}</ul><button type=button>确定</button></div></div></div>`
const get = (id) => document.getElementById(id)
const calendar = document.querySelector('.c')
let year = 2027
let month = ''
const draw = () => {
  calendar.querySelector('span').textContent = `${year}年`
  get('from').value = sent.from = month && `${year}-${month}`
}
get('from').onclick = () => (calendar.hidden = false)
for (const press of ['mousedown', 'touchstart']) {
  document.addEventListener(press, ({ target }) => {
    if (!calendar.contains(target)) calendar.hidden = true
  })
}
for (const [at, arrow] of calendar.querySelectorAll('i').entries()) {
  arrow.onclick = () => {
    year += at === 0 ? -1 : 1
    draw()
  }
}
for (const [at, one] of calendar.querySelectorAll('li').entries()) {
  one.onclick = () => {
    month = String(at + 1).padStart(2, '0')
    draw()
  }
}
calendar.querySelector('button').onclick = () => (calendar.hidden = true)
draw()

const town = get('town')
const offer = () => {
  get('list')?.remove()
  const found = ['江州市', '云溪市'].filter((name) => town.value && name.includes(town.value))
  const list = document.createElement('div')
  list.id = 'list'
  list.style.cssText = 'left:-9999px;top:-9999px'
  list.innerHTML = found.map((name) => `<b>${name}</b>`).join('') || '<span>请输入城市名</span>'
  document.body.append(list)
  const { x, bottom } = town.getBoundingClientRect()
  setTimeout(() => (list.style.cssText = `left:${x}px;top:${bottom + 4}px`), 30)
  for (const one of list.querySelectorAll('b')) {
    one.onclick = () => {
      town.value = sent.town = one.textContent
      list.remove()
    }
  }
}
town.onfocus = offer
town.oninput = offer
town.onblur = () => setTimeout(() => get('list')?.remove(), 200)
