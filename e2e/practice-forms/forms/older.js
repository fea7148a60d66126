// What older sites and libraries have: cells that turn into fields, a number in groups, numbers within a sentence, a list
// beside one out of sight, one that only counts what was chosen, stars of an icon font, and two lists whose boxes are drawn.
const sent = { stars: 0, cities: [], posts: [] }
const get = (id) => document.getElementById(id)
window.answers = () => ({
  ...sent,
  ...Object.fromEntries(
    [...document.querySelectorAll('.e')].map((one) => [one.id, one.textContent]),
  ),
  phone: [...document.querySelectorAll('#phone input')].map(({ value }) => value).join(''),
  rank: [...document.querySelectorAll('#rank input')].map(({ value }) => value).join('/'),
  wed: get('wed').value,
})
document.body.innerHTML = `<style>td{border:1px solid #9cf;width:120px;height:26px}.e{cursor:text}p{margin:14px}.hidden{position:absolute;opacity:0;width:1px}.t{display:inline-block;border:1px solid #999;width:200px;padding:4px;cursor:pointer}.menu{position:absolute;background:#fff;border:1px solid;z-index:9;padding:4px}.menu a{display:block;cursor:pointer;padding:4px}ul{display:inline-block;padding:0}li{display:inline-block;cursor:pointer;font-family:icons}.side{display:inline-block;width:140px;height:110px;border:1px solid #eee;vertical-align:top}.box{cursor:pointer}.box i{display:inline-block;width:12px;height:12px;border:1px solid}.on i{background:#5b7}</style>
<table><tr><td>姓名<td class=e id=name><td>民族<td class=e id=people>汉族</tr></table>
<p id=phone>手机号 ${[3, 4, 4].map((room) => `<input maxlength=${room} size=4>`).join('-')}</p>
<p id=rank>专业排名 第<input size=3>名/共<input size=3>人</p>
<p>婚姻状况 <span style="position:relative"><button type=button>请选择</button><span class=menu role=combobox hidden><a role=option>未婚</a><a role=option>已婚</a></span><select id=wed tabindex=-1 class=hidden><option value="">请选择<option>未婚<option>已婚</select></span></p>
<p>意向岗位 <input class=hidden readonly tabindex=-1><span class=t id=posts>请选择</span></p>
<p>英语水平 <ul id=stars></ul></p>
<div>意向城市 <span id=cities></span></div>`
document.addEventListener('click', ({ target }) => {
  if (!target.matches('.e')) return
  const field = document.createElement('input')
  field.value = target.textContent
  target.replaceChildren(field)
  field.focus()
  field.onblur = () => (target.textContent = field.value)
})
const [button, menu] = document.querySelectorAll('button, .menu')
button.onclick = () => (menu.hidden = !menu.hidden)
menu.onclick = ({ target }) => {
  button.textContent = get('wed').value = target.textContent
  menu.hidden = true
}
get('posts').onclick = () => {
  const list = document.createElement('div')
  list.className = 'menu'
  list.innerHTML = ['开发', '测试', '产品', '确定'].map((one) => `<a>${one}</a>`).join('')
  list.onclick = ({ target }) => {
    if (target.textContent !== '确定') sent.posts.push(target.textContent)
    else {
      get('posts').textContent = `已选${sent.posts.length}项`
      list.remove()
    }
  }
  get('posts').after(list)
}
function drawStars() {
  const signs = [1, 2, 3, 4, 5].map((one) => `<li>${one <= sent.stars ? '\uE67A' : '\uE67B'}</li>`)
  get('stars').innerHTML = signs.join('')
}
get('stars').onclick = ({ target }) => {
  sent.stars = [...get('stars').children].indexOf(target) + 1
  drawStars()
}
drawStars()
function drawCities() {
  const side = (names) =>
    `<div class=side>${names.map((name) => `<div><input type=checkbox hidden value=${name}><div class=box><i></i> ${name}</div></div>`).join('')}</div>`
  const rest = ['北京', '上海', '杭州'].filter((name) => !sent.cities.includes(name))
  get('cities').innerHTML =
    `${side(rest)}<div style="display:inline-block"><button type=button>&gt;</button><button type=button>&lt;</button></div>${side(sent.cities)}`
}
get('cities').onclick = ({ target }) => {
  const box = target.closest('.box')
  if (box) {
    const isOn = box.classList.toggle('on')
    box.previousElementSibling.checked = isOn
  }
  if (target.localName !== 'button') return
  const chosen = [...get('cities').querySelectorAll(':checked')].map(({ value }) => value)
  sent.cities =
    target.textContent === '>'
      ? [...sent.cities, ...chosen]
      : sent.cities.filter((name) => !chosen.includes(name))
  drawCities()
}
drawCities()
