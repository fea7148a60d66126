// What a control says of itself stands elsewhere, or is no longer so: drawn lists under the heads of a table, a
// button called after its label, a switch beside its box, a scale that tells machines where it began, choices
// written over a field that stays empty, and rows that come late above the next field.
const sent = {}
window.answers = () => sent
const field = (name, inner) => `<div class=f><h4>${name}</h4>${inner}</div>`
document.body.innerHTML = `<style>.f{margin:12px;display:flex;align-items:center}h4{width:110px;margin:0;font-weight:400}td,th{border:1px solid #ccc;padding:5px}.sel{position:relative;border:1px solid #999;padding:4px 8px;width:110px;cursor:pointer}.menu{position:absolute;left:0;top:100%;z-index:2;background:#fff;border:1px solid #999}.menu b{display:block;width:110px;padding:3px 7px;font-weight:400;cursor:pointer}.wide{flex:1}.switch{width:44px;height:22px;border-radius:11px;background:#ccc;cursor:pointer}.switch i{display:block;width:18px;height:18px;border-radius:9px;background:#fff;transform:translate(2px,2px)}.switch.on{background:#26c}.switch.on i{transform:translate(24px,2px)}.rail{position:relative;width:300px;height:6px;background:#ddd}.knob{position:absolute;top:-6px;width:18px;height:18px;margin-left:-9px;border-radius:9px;background:#26c;cursor:grab}.tags{position:relative;width:260px}.tags input{width:100%;height:34px;box-sizing:border-box;cursor:pointer}.chosen{position:absolute;left:5px;top:5px}.chosen span{background:#eee;padding:3px 6px;margin-right:5px}.chosen .close{display:inline-block;width:14px;height:14px;background:#999;border-radius:7px;cursor:pointer}</style>
<table><tr><th>城市</th><th>单位名称</th></tr>${'<tr><td><div class=sel>请选择</div></td><td><input name=unit></td></tr>'.repeat(2)}</table>
<div class=f><h4 id=l1>到岗日期</h4><button type=button aria-haspopup=dialog aria-labelledby="l1 v1"><span id=v1>2027年3月1日</span></button></div>
${field('服从调剂', '<div class=wide><input type=checkbox hidden><div class=switch><i></i></div></div>')}
${field('沟通能力', '<div role=slider aria-valuemin=0 aria-valuemax=100 aria-valuetext=0><div class=rail><div class=knob tabindex=0 style="left:0%"></div></div></div>')}
${field('意向城市', '<div class=tags id=cities><div class=chosen></div><input readonly></div>')}
<div id=late></div>${field('持有证书', '<label><input type=radio name=has value=有>有</label><label><input type=radio name=has value=无>无</label>')}
${field('报考岗位', '<input readonly id=post> <button type=button>选择</button>')}`

function menu(at, names, take) {
  at.querySelector('.menu')?.remove()
  const list = document.createElement('div')
  list.className = 'menu'
  list.innerHTML = names.map((one) => `<b>${one}</b>`).join('')
  list.onclick = (event) => {
    event.stopPropagation()
    list.remove()
    take(event.target.textContent)
  }
  at.append(list)
}
document.addEventListener('mousedown', ({ target }) => {
  if (!target.closest('.menu')) document.querySelector('.menu')?.remove()
})
const cities = ['北京', '上海', '杭州', '成都']
for (const [at, box] of document.querySelectorAll('.sel').entries())
  box.onclick = () =>
    menu(box, cities, (name) => (sent[`city${at}`] = box.firstChild.textContent = name))
for (const [at, one] of document.querySelectorAll('[name=unit]').entries())
  one.onchange = () => (sent[`unit${at}`] = one.value)

const day = document.querySelector('[aria-haspopup]')
day.onclick = () => {
  const box = document.createElement('div')
  let month = 3
  const draw = () => {
    const days = Array.from({ length: 30 }, (_, at) => `<b>${at + 1}</b>`)
    box.innerHTML = `<button>‹</button> 2027年${month}月 <button>›</button><div style="display:grid;grid-template-columns:repeat(7,30px)">${days.join('')}</div>`
  }
  draw()
  box.style.cssText =
    'position:absolute;z-index:3;background:#fff;border:1px solid #999;padding:8px'
  box.onclick = ({ target }) => {
    if (target.localName === 'button') month += target.textContent === '›' ? 1 : -1
    if (target.localName === 'button') draw()
    if (target.localName !== 'b') return
    sent.day = `${month}-${target.textContent}`
    document.getElementById('v1').textContent = `2027年${month}月${target.textContent}日`
    box.remove()
  }
  day.after(box)
}

const drawn = document.querySelector('.switch')
drawn.onclick = () => {
  sent.obey = drawn.previousElementSibling.checked = drawn.classList.toggle('on')
}

const [rail, knob] = [document.querySelector('.rail'), document.querySelector('.knob')]
rail.parentElement.onclick = ({ clientX }) => {
  const { x, width } = rail.getBoundingClientRect()
  sent.talk = Math.round(((clientX - x) / width) * 100)
  knob.style.left = `${sent.talk}%`
}

// Its middle is the cross of what was chosen before.
sent.cities = ['上海', '杭州']
const tags = document.getElementById('cities')
function write() {
  tags.querySelector('.chosen').innerHTML = sent.cities
    .map((one) => `<span>${one} <i class=close></i></span>`)
    .join('')
  for (const [at, cross] of tags.querySelectorAll('.close').entries())
    cross.onclick = (event) => {
      event.stopPropagation()
      sent.cities.splice(at, 1)
      write()
    }
}
write()
tags.onclick = () =>
  menu(tags, cities, (name) => {
    sent.cities.push(name)
    write()
  })

document.querySelector('[value=有]').onclick = () =>
  setTimeout(() => {
    document.getElementById('late').innerHTML = field('证书名称', '<input name=paper>')
    document.querySelector('[name=paper]').onchange = ({ target }) => (sent.paper = target.value)
  }, 300)
const post = document.getElementById('post')
post.nextElementSibling.onclick = () =>
  menu(post.parentElement, ['档案整理岗', '讲解岗'], (name) => (sent.post = post.value = name))
