// Windows to search in and pick from: a list to narrow the search before its field, a magnifying glass, rows of a
// table that are chosen by a word or a circle; kinds of posts beside the posts, first letters above the towns.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:14px}.f>span{border:1px solid #999;padding:4px 9px;cursor:pointer}.veil{position:fixed;inset:0;background:#0005}.veil>div{background:#fff;width:520px;margin:40px auto;padding:14px}td{border:1px solid #ccc;padding:3px 9px}.k b,.v b{display:inline-block;padding:5px 9px;cursor:pointer;font-weight:400}.k b.on{color:#26c}.side{display:flex}.side b{display:block}</style>
<div class=f>教育经历 <button type=button id=add>添加</button></div><div class=f id=school></div>
<div class=f>报考岗位 <input id=post readonly value="请点击右侧按钮选择"> <button type=button>选择岗位</button></div>
<div class=f>意向职位 <span id=job>请选择</span></div><div class=f>意向城市 <span id=city>请选择</span></div>`
const get = (id) => document.getElementById(id)
function open(html) {
  const veil = document.createElement('div')
  veil.className = 'veil'
  veil.innerHTML = `<div>${html}</div>`
  document.body.append(veil)
  return veil
}
const row = (cells, first) =>
  `<tr><td>${first}</td>${cells.map((one) => `<td>${one}</td>`).join('')}</tr>`

// One window opens over another, and goes alone.
const schools = Array.from({ length: 30 }, (_, at) => [`示例第${at + 1}大学`, '北河'])
schools.push(['江州大学', '江南'])
get('add').onclick = () => {
  const entry = open(
    '<h4>新增教育经历</h4><p>学校名称 <input readonly id=name> <button type=button>选择</button></p><p>专业 <input id=major></p><button type=button id=keep>保存</button>',
  )
  entry.onclick = ({ target }) => target === entry && entry.remove()
  entry.querySelector('p button').onclick = () => {
    const inner = open(
      '<h4>选择学校</h4><input readonly placeholder=全部地区> <input placeholder=输入学校名称><i></i><button type=button><svg width=14 height=14><circle cx=7 cy=7 r=5 /></svg></button><table></table><button type=button>取消</button>',
    )
    const [, word] = inner.querySelectorAll('input')
    const show = () => {
      const found = schools.filter(([name]) => name.includes(word.value)).slice(0, 8)
      inner.querySelector('table').innerHTML = found
        .map((one) => row(one, '<a href="javascript:;">选择</a>'))
        .join('')
    }
    show()
    inner.querySelector('button').onclick = () => setTimeout(show, 300)
    inner.onclick = ({ target }) => {
      if (target.localName === 'a') get('name').value = target.closest('tr').cells[1].textContent
      if (target.localName === 'a' || target.textContent === '取消') inner.remove()
    }
  }
  get('keep').onclick = () => {
    sent.school = [get('name').value, get('major').value]
    get('school').textContent = sent.school.join(' ')
    entry.remove()
  }
}

const posts = [
  ['市图书馆', '档案整理岗'],
  ['市档案馆', '档案编研岗'],
  ['市档案馆', '档案整理岗'],
]
get('post').nextElementSibling.onclick = () => {
  const veil = open('<table></table><button type=button>确定</button>')
  veil.querySelector('table').innerHTML = posts
    .map((one, at) => row(one, `<input type=radio name=post value=${at}>`))
    .join('')
  veil.querySelector('button').onclick = () => {
    sent.post = posts[veil.querySelector(':checked').value]
    get('post').value = sent.post.join(' ')
    veil.remove()
  }
}

/** What stands behind the names of a row, one of which is always on; drawn anew at each press. */
function pick(id, groups, className) {
  get(id).onclick = () => {
    let [on] = Object.keys(groups)
    const chosen = []
    const veil = open('')
    const names = (all, isOn) => all.map((one) => `<b class=${isOn(one) ? 'on' : ''}>${one}</b>`)
    const draw = () => {
      const kinds = names(Object.keys(groups), (one) => one === on).join('')
      const items = names(groups[on], () => false).join('')
      veil.firstElementChild.innerHTML = `<p>已选 ${chosen.length}/3</p><div class=${className}><div class=k>${kinds}</div><div class=v>${items}</div></div><button type=button>取消</button> <button type=button>确定</button>`
    }
    draw()
    veil.onclick = ({ target }) => {
      const said = target.textContent
      if (target.closest('.k b')) on = said
      if (target.closest('.v b')) chosen.push(said)
      if (target.localName === 'b') draw()
      if (target.localName !== 'button') return
      if (said === '确定') sent[id] = chosen
      if (said === '确定') get(id).textContent = chosen.join('，')
      veil.remove()
    }
  }
}
pick('job', { 技术: ['前端', '后端'], 产品: ['产品经理', '运营'], 职能: ['会计', '法务'] }, 'side')
pick('city', { 热门: ['北京', '上海'], 'A-H': ['成都', '杭州'], 'I-Z': ['南京', '苏州'] }, 'top')
