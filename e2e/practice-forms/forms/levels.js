// Choices in levels of which only the last is known: cascades that open at a click or at the pointer, a tree with
// small arrows, and levels for phones that take each other's place and tell by nothing that they can be pressed.
const sent = {}
window.answers = () => sent
const jobs = {
  产品类: { 产品: ['产品经理', '产品助理'] },
  技术类: { 测试: ['测试工程师'], 后端开发: ['Java开发工程师', 'C++开发工程师'] },
}
const majors = {
  工学: { 计算机类: ['软件工程'] },
  经济学: { 金融学类: ['金融学', '金融工程'], 经济学类: ['经济统计学'] },
}
const places = {
  浙江省: { 杭州市: ['西湖区'] },
  江苏省: { 南京市: ['玄武区', '鼓楼区'], 苏州市: ['姑苏区'] },
}
document.body.innerHTML = `<style>.f{margin:14px;display:flex;gap:8px}label{width:80px}.box{border:1px solid #999;width:220px;padding:5px;cursor:pointer}.pop{position:absolute;left:100px;background:#fff;border:1px solid #999;display:flex;z-index:3}.pop p{margin:0;padding:5px 10px}.more::after{content:'›';margin-left:12px}.sheet{position:fixed;inset:auto 0 0;height:260px;background:#fff;z-index:5}.veil{position:fixed;inset:0;background:#0006;z-index:4}.tree{display:block;width:220px}.tree i{font-style:normal;display:inline-block;width:18px;cursor:pointer}</style>
${['意向岗位', '从事岗位', '所学专业', '居住地'].map((name) => `<div class=f><label>${name}</label><span class=box>请选择</span></div>`).join('')}`

const [click, point, tree, phone] = document.querySelectorAll('.box')
const namesOf = (level) => (Array.isArray(level) ? level : Object.keys(level))
const make = (parent, className, text = '', tag = 'div') => {
  const one = document.createElement(tag)
  one.className = className
  one.textContent = text
  parent.append(one)
  return one
}
function popAt(box, className) {
  const pop = make(document.body, `pop ${className}`)
  pop.style.top = `${box.offsetTop + box.offsetHeight + 3}px`
  return pop
}
document.addEventListener('mousedown', ({ target }) => {
  if (!target.closest('.pop')) document.querySelector('.pop')?.remove()
})

function column(pop, level, path, event, keep) {
  const own = make(pop, '')
  for (const name of namesOf(level)) {
    const isLeaf = Array.isArray(level)
    const item = make(own, isLeaf || event === 'onmouseenter' ? '' : 'more', name, 'p')
    const open = () => {
      while (own.nextSibling) own.nextSibling.remove()
      column(pop, level[name], [...path, name], event, keep)
    }
    item[isLeaf ? 'onclick' : event] = isLeaf ? () => keep([...path, name]) : open
  }
}
for (const [box, event, id] of [
  [click, 'onclick', 'job'],
  [point, 'onmouseenter', 'work'],
]) {
  box.onclick = () => {
    const pop = popAt(box, '')
    column(pop, jobs, [], event, (path) => {
      sent[id] = path.join('/')
      box.textContent = path.at(-1)
      pop.remove()
    })
  }
}

tree.onclick = () => {
  const pop = popAt(tree, 'tree')
  const open = new Set()
  function branch(level, depth) {
    for (const name of namesOf(level)) {
      const isLeaf = Array.isArray(level)
      const line = make(pop, '', '', 'p')
      line.style.paddingLeft = `${depth * 18}px`
      const mark = make(line, '', isLeaf ? '' : open.has(name) ? '▾' : '▸', 'i')
      const words = make(line, '', name, 'span')
      mark.onclick = () => {
        if (!open.delete(name)) open.add(name)
        draw()
      }
      words.onclick = () => {
        if (!isLeaf) return
        sent.major = tree.textContent = name
        pop.remove()
      }
      if (!isLeaf && open.has(name)) branch(level[name], depth + 1)
    }
  }
  const draw = () => {
    pop.textContent = ''
    branch(majors, 0)
  }
  draw()
}

phone.onclick = () => {
  const [veil, sheet] = [make(document.body, 'veil'), make(document.body, 'sheet')]
  const close = () => [veil, sheet].forEach((one) => one.remove())
  veil.onclick = close
  const draw = (path) => {
    sheet.textContent = ''
    make(sheet, '', '请选择所在地区', 'b')
    const level = path.reduce((at, name) => at[name], places)
    for (const name of namesOf(level)) {
      make(sheet, '', name, 'p').onclick = () => {
        if (!Array.isArray(level)) draw([...path, name])
        else {
          sent.home = phone.textContent = [...path, name].join('/')
          close()
        }
      }
    }
  }
  draw([])
}
