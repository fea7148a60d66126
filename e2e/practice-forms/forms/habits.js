// What old and new sites have in common with no component library: units and prefixes beside their fields,
// times that go on, numbers between two signs, a drawn keypad, a tree with pictures, places that load level by level.
const sent = {}
window.answers = () => sent
const field = (name, inner) => `<div class=f><label>${name}</label>${inner}</div>`
const text = (name) => `<input onchange="answers().${name} = this.value">`
document.body.innerHTML = `<style>.f{margin:14px;display:flex;align-items:center;gap:6px}label{width:110px}input{width:110px}.box{border:1px solid #999;padding:4px;display:flex;gap:6px}.box input{border:0;outline:0}.pop{position:absolute;left:130px;background:#fff;border:1px solid #999;padding:8px;z-index:3}.pop b,.pop i,.pop u{font-weight:400;cursor:pointer}.months{display:grid;grid-template-columns:repeat(4,50px)}.tree ul{padding-left:18px}.tree li{list-style:none}.tree i{display:inline-block;width:14px;height:14px;background:#ccc;margin-right:3px}.cols{display:flex;gap:20px}.cols b{display:block}</style>
${field('身高', `${text('tall')}cm`)}
${field('手机号码', `<span class=box><span>+86 ▾</span>${text('phone')}</span>`)}
${field('实习时间', '<span class=box id=work style="width:200px;cursor:pointer">请选择</span>')}
${field('项目时间', '<input id=from readonly placeholder=开始时间> - <input id=to readonly placeholder=结束时间> <span><input type=checkbox id=now style="width:auto">至今</span>')}
${field('每周出勤', '<i id=less style="cursor:pointer">-</i><em>3天</em><i id=more style="cursor:pointer">+</i>')}
${field('身份证号', '<span class=box id=number style="width:200px;cursor:pointer">请输入</span>')}
${field('所学专业', '<input id=major readonly>')}
${field('籍贯', '<span class=box id=home style="width:200px;cursor:pointer">请选择</span>')}
${field('期望城市', '<span class=box id=cities style="width:200px;cursor:pointer">请选择</span>')}
${field('生源地', '<select id=from1><option value="">省<option>湖北省</select><select id=from2><option value="">市</select>')}`

const get = (id) => document.getElementById(id)
const two = (number) => String(number).padStart(2, '0')
function pop(at, className = '') {
  document.querySelector('.pop')?.remove()
  const box = document.createElement('div')
  box.className = `pop ${className}`
  box.style.top = `${at.offsetTop + at.offsetHeight + 4}px`
  at.after(box)
  return box
}
document.addEventListener('mousedown', ({ target }) => {
  if (!target.closest('.pop')) document.querySelector('.pop')?.remove()
})
/** Answers to each month that is pressed. */
function months(at, more, take) {
  const box = pop(at)
  let year = 2027
  const draw = () => {
    const all = Array.from({ length: 12 }, (_, month) => `<b>${month + 1}月</b>`)
    box.innerHTML = `<i>‹</i> ${year}年 <i>›</i><div class=months>${all.join('')}</div>${more}`
  }
  draw()
  box.onclick = ({ target }) => {
    if (target.localName === 'i') year += target.textContent === '‹' ? -1 : 1
    if (target.localName === 'i') draw()
    if (target.localName === 'b') take(`${year}-${two(parseInt(target.textContent, 10))}`, box)
    if (target.localName === 'u') take('至今', box)
  }
}
get('work').onclick = () => {
  let start = ''
  months(get('work'), '<u>至今</u>', (said, box) => {
    if (!start && said === '至今') return
    if (start) {
      sent.work = get('work').textContent = `${start} ~ ${said}`
      box.remove()
    } else start = said
  })
}
for (const id of ['from', 'to']) {
  get(id).onclick = () =>
    months(get(id), '', (said, box) => {
      sent[id] = get(id).value = said
      box.remove()
    })
}
get('now').onchange = ({ target }) => (sent.now = target.checked)
const count = document.querySelector('em')
for (const [id, by] of [
  ['less', -1],
  ['more', 1],
]) {
  get(id).onclick = () => {
    sent.days = Math.min(7, Math.max(1, parseInt(count.textContent, 10) + by))
    count.textContent = `${sent.days}天`
  }
}
// Its keys answer to fingers only.
get('number').onclick = () => {
  const box = pop(get('number'), 'months')
  box.innerHTML = '1234567890X'
    .split('')
    .map((key) => `<b>${key}</b>`)
    .join('')
  box.addEventListener('touchend', ({ target }) => {
    sent.number = `${sent.number ?? ''}${target.textContent}`
    get('number').textContent = sent.number
  })
}
// A press on a branch chooses nothing; the mark before its picture opens it.
const branch = (name, inner) =>
  `<li><i class=mark></i><a><i></i><b>${name}</b></a><ul hidden>${inner}</ul></li>`
const leaf = (name) => `<li><a><i></i><b>${name}</b></a></li>`
get('major').onclick = () => {
  const box = pop(get('major'), 'tree')
  box.innerHTML = `<ul>${branch('工学', branch('计算机类', leaf('软件工程') + leaf('网络工程')))}${branch('理学', leaf('数学'))}</ul>`
  box.onclick = ({ target }) => {
    const list = target.closest('li')?.querySelector('ul')
    if (list && target.className === 'mark') list.hidden = !list.hidden
    if (list || target.localName !== 'b') return
    sent.major = get('major').value = target.textContent
    box.remove()
  }
}
get('home').onclick = () => {
  const places = { 湖北省: { 武汉市: ['洪山区', '武昌区'] }, 湖南省: { 长沙市: ['岳麓区'] } }
  const box = pop(get('home'), 'cols')
  const column = (names, take) => {
    const own = document.createElement('div')
    own.innerHTML = names.map((name) => `<b>${name}</b>`).join('')
    own.onclick = ({ target }) => {
      while (own.nextSibling) own.nextSibling.remove()
      take(target.textContent)
    }
    box.append(own)
  }
  column(Object.keys(places), (province) =>
    setTimeout(() => {
      column(Object.keys(places[province]), (city) =>
        column(places[province][city], (part) => {
          sent.home = get('home').textContent = [province, city, part].join('/')
          box.remove()
        }),
      )
    }, 300),
  )
}
get('cities').onclick = () => {
  const box = pop(get('cities'), 'cols')
  box.innerHTML = `<div>${['北京', '上海', '杭州'].map((name) => `<b>${name}</b>`).join('')}</div>`
  box.onclick = ({ target }) => {
    if (target.localName !== 'b') return
    sent.cities = [...(sent.cities ?? []), target.textContent]
    get('cities').textContent = sent.cities.join(' ')
  }
}
get('from1').onchange = () => {
  get('from2').disabled = true
  setTimeout(() => {
    get('from2').disabled = false
    get('from2').innerHTML = '<option value="">市<option>武汉市<option>宜昌市'
  }, 400)
}
get('from2').onchange = ({ target }) => (sent.city = target.value)
