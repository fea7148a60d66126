// Lists to search in that open at a click alone: what is only typed stays there and counts for nothing.
const sent = {}
window.answers = () => sent
const options = {
  毕业院校: ['江州大学', '江州理工大学', '云山学院', '石桥大学', '北河大学'],
  意向部门: ['研发部', '市场部', '人力资源部'],
  行业: ['互联网', '金融', '制造'],
}
document.body.innerHTML = `<style>.f{margin:24px;width:320px;position:relative}.f input{width:300px;height:28px}ul{position:absolute;z-index:3;margin:0;padding:0;width:304px;background:#fff;border:1px solid #999;list-style:none}li{padding:6px;cursor:pointer}.none{color:#999;padding:6px}</style>
${Object.keys(options)
  .map((name) => `<div class=f><label>${name}</label><input id=${name}></div>`)
  .join('')}`
for (const [name, all] of Object.entries(options)) {
  const field = document.getElementById(name)
  let list
  const draw = () => {
    const fit = all.filter((one) => one.includes(field.value))
    list.innerHTML =
      fit.map((one) => `<li>${one}</li>`).join('') || '<div class=none>没有匹配的结果</div>'
    for (const item of list.querySelectorAll('li'))
      item.onclick = () => {
        sent[name] = field.value = item.textContent
        list.remove()
        list = undefined
      }
  }
  field.onclick = () => {
    if (list) return
    list = document.createElement('ul')
    field.after(list)
    draw()
  }
  field.oninput = () => list && draw()
  document.addEventListener('mousedown', ({ target }) => {
    if (!list || target === field || list.contains(target)) return
    list.remove()
    list = undefined
  })
}

// One list stands open below its field all along, which only narrows it.
document.body.insertAdjacentHTML(
  'beforeend',
  `<div class=f><label for=类别>专业类别</label><input id=类别 type=search placeholder=搜索专业类别><div role=listbox>
${['计算机类', '机械类', '金融学类', '外国语言文学类'].map((name) => `<div role=option aria-selected=false>${name}</div>`).join('')}</div></div>`,
)
const majors = document.querySelectorAll('[role=option]')
const search = document.getElementById('类别')
search.oninput = () => {
  for (const major of majors) major.hidden = !major.textContent.includes(search.value)
}
for (const major of majors)
  major.onclick = () => {
    sent.专业类别 = major.textContent
    for (const one of majors) one.ariaSelected = String(one === major)
  }
