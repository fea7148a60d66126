// Controls of which a part lies elsewhere: a switch and a list drawn by their labels, a scale that tells
// its number only at its knob, a number between two buttons, options in folded branches, and a list that
// hangs out of its field's own frame, and one whose choices are shown below its field.
const sent = { night: false, nation: '', salary: 8, days: 3, job: '', home: '' }
window.answers = () => sent
document.body.innerHTML = `<style>
.f{margin:20px;display:flex;gap:16px;align-items:center;position:relative;width:420px}
.away{position:absolute;width:1px;height:1px;padding:0;border:0;clip:rect(0,0,0,0)}
.track{display:inline-block;width:40px;height:20px;border-radius:10px;background:#ccc}
.all{position:absolute;inset:0;width:100%;opacity:0}
.rail{position:relative;width:250px;height:8px;background:#ddd;cursor:pointer}
.knob{position:absolute;top:-3px;width:14px;height:14px;margin-left:-7px;border-radius:7px;background:#26c}
.tip{position:absolute;top:-24px}
.frame{position:relative;width:200px;height:32px;border:1px solid #999}.frame input{width:90%;height:26px;border:0}
.list{position:absolute;z-index:2;top:32px;left:0;width:200px;background:#fff;border:1px solid #999}.list div{padding:4px;cursor:pointer}
.tree p{margin:4px;display:flex}.tree b{width:16px;height:16px;cursor:pointer;background:#ddd}.tree span{cursor:pointer;margin-left:6px}
</style>
<div class=f><button role=switch aria-checked=false class=away id=night></button><label for=night>接受夜班 <i class=track></i></label></div>
<label class=f>民族 <span id=nation>请选择</span><button class=all type=button aria-haspopup=dialog></button></label>
<div class=f><em>期望月薪</em><div class=rail><div class=knob></div></div></div>
<div class=f><em>每周天数</em><button type=button id=less>−</button><input readonly value=3 size=2 /><button type=button id=more>+</button></div>
<div class=f><em>籍贯</em><div class=frame id=home><input /><div class=list hidden></div></div></div>
<div class=f><em>应聘岗位</em><input readonly placeholder=请选择 id=job /></div>
<div class=f><em>意向城市</em><button type=button aria-haspopup=listbox id=cities>请选择</button></div><div id=chosen></div>`
const find = (selector) => document.querySelector(selector)

find('#night').onclick = ({ target }) => {
  target.ariaChecked = String((sent.night = !sent.night))
}

function offer(options, around, choose) {
  const list = document.createElement('div')
  list.className = 'list'
  list.innerHTML = options.map((one) => `<div>${one}</div>`).join('')
  list.onclick = ({ target }) => {
    choose(target.textContent)
    list.remove()
  }
  around.append(list)
}
find('.all').onclick = () =>
  offer(['汉族', '回族', '土家族'], document.body, (one) => {
    find('#nation').textContent = sent.nation = one
  })

const [rail, knob] = [find('.rail'), find('.knob')]
const place = () => (knob.style.left = `${(sent.salary - 5) * 10}px`)
place()
rail.onclick = ({ clientX }) => {
  sent.salary = 5 + Math.round((clientX - rail.getBoundingClientRect().x) / 10)
  place()
}
knob.onmouseenter = () => (knob.innerHTML = `<span class=tip>${sent.salary}</span>`)
knob.onmouseleave = () => (knob.innerHTML = '')

for (const [id, by] of [
  ['less', -1],
  ['more', 1],
]) {
  find(`#${id}`).onclick = () => (find('#less + input').value = sent.days += by)
}

const [home, cities] = [find('#home input'), find('#home .list')]
const show = () => {
  const found = ['杭州市', '绵阳市', '成都市'].filter((one) => one.includes(home.value))
  cities.innerHTML = found.map((one) => `<div>${one}</div>`).join('')
  cities.hidden = false
}
home.onfocus = home.oninput = show
home.onblur = () => {
  home.value = sent.home
  cities.hidden = true
}
cities.onmousedown = ({ target }) => (sent.home = home.value = target.textContent)

const branches = { 技术类: ['前端开发', '测试开发'], 职能类: ['会计', '法务'] }
find('#job').onclick = () => {
  const tree = document.createElement('div')
  tree.className = 'tree'
  tree.innerHTML = Object.keys(branches)
    .map((one) => `<p><b></b><span>${one}</span></p><div></div>`)
    .join('')
  tree.onclick = ({ target }) => {
    const row = target.closest('p')
    const name = row?.textContent
    if (target.localName === 'b') {
      const inner = branches[name].map((one) => `<p><span>${one}</span></p>`).join('')
      row.nextElementSibling.innerHTML = row.nextElementSibling.innerHTML ? '' : inner
    } else if (name && !branches[name]) {
      find('#job').value = sent.job = name
      tree.remove()
    }
  }
  document.body.append(tree)
}

find('#cities').onclick = () =>
  offer(['深圳', '杭州', '武汉'], document.body, (one) => {
    sent.city = one
    find('#chosen').innerHTML = `<span>${one}</span><button type=button>×</button>`
  })
