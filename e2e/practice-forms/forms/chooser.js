// Schools in a window with letters, a search and pages; cities by tabs; majors level by level.
const sent = {}
window.answers = () => sent
const schools = Array.from({ length: 60 }, (_, at) => `示例第${at + 1}大学`)
schools[47] = '江州大学'
document.body.innerHTML = `
<style>
  .row{margin:16px 30px} .pick{display:inline-block;border:1px solid #999;padding:6px;width:220px;color:#888}
  .veil{position:fixed;inset:0;background:#0005;z-index:9} .card{background:#fff;width:560px;margin:60px auto;padding:16px}
  .card li,.tab,.pages b{display:inline-block;padding:6px 10px;cursor:pointer} .tab.on{color:#27f}
</style>
<div class="row">毕业院校 <div class="pick" data-of="school">请选择学校</div></div>
<div class="row">意向城市 <div class="pick" data-of="city">请选择（最多 2 个）</div></div>
<div class="row">专业类别 <div class="pick" data-of="major">请选择专业</div></div>`
const draw = (html) => {
  const veil = document.createElement('div')
  veil.className = 'veil'
  veil.innerHTML = `<div class="card">${html}</div>`
  document.body.append(veil)
  return veil
}
const finish = (box, veil, value) => {
  sent[box.dataset.of] = value
  box.textContent = [value].flat().join('、')
  veil.remove()
}
const openers = {
  school(box) {
    const veil = draw(
      '<h3>选择学校</h3><input placeholder="输入学校名称"> <button type="button">查询</button><ul></ul><div class="pages"><b>上一页</b><b>下一页</b></div>',
    )
    const [search, list] = [veil.querySelector('input'), veil.querySelector('ul')]
    let page = 0
    const show = () => {
      const found = schools.filter((name) => name.includes(search.value))
      list.innerHTML = found
        .slice(page * 10, page * 10 + 10)
        .map((name) => `<li>${name}</li>`)
        .join('')
    }
    veil.querySelector('button').onclick = () => setTimeout(show, 400)
    const [back, next] = veil.querySelectorAll('b')
    back.onclick = () => {
      page = Math.max(0, page - 1)
      show()
    }
    next.onclick = () => {
      page += 1
      show()
    }
    list.onclick = ({ target }) =>
      target.localName === 'li' && finish(box, veil, target.textContent)
    show()
  },
  city(box) {
    const groups = {
      热门: ['北京', '上海'],
      'A-G': ['成都', '广州'],
      'H-Z': ['杭州', '深圳', '武汉'],
    }
    const veil = draw(
      `<h3>选择城市</h3>${Object.keys(groups)
        .map((name) => `<span class="tab">${name}</span>`)
        .join('')}<ul></ul><button type="button">确定</button>`,
    )
    const chosen = []
    const show = (name) =>
      (veil.querySelector('ul').innerHTML = groups[name].map((one) => `<li>${one}</li>`).join(''))
    for (const tab of veil.querySelectorAll('.tab')) tab.onclick = () => show(tab.textContent)
    veil.querySelector('ul').onclick = ({ target }) => {
      chosen.push(target.textContent)
      target.style.color = 'red'
    }
    veil.querySelector('button').onclick = () => finish(box, veil, chosen)
    show('热门')
  },
  major(box) {
    const tree = {
      工学: { 计算机类: ['软件工程', '网络工程'], 机械类: ['车辆工程'] },
      文学: { 外语类: ['英语'] },
    }
    const veil = draw('<h3>选择专业</h3><div></div>')
    const show = (names, next) => {
      const list = document.createElement('ul')
      list.innerHTML = names.map((name) => `<li>${name}</li>`).join('')
      list.onclick = ({ target }) => next(target.textContent)
      veil.querySelector('.card div').replaceChildren(list)
    }
    show(Object.keys(tree), (first) =>
      show(Object.keys(tree[first]), (second) =>
        show(tree[first][second], (name) => finish(box, veil, name)),
      ),
    )
  },
}
for (const box of document.querySelectorAll('.pick'))
  box.onclick = () => openers[box.dataset.of](box)
