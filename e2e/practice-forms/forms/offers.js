// Fields that look for what is typed, each in its own way and time, among others that only save it.
const sent = {}
window.answers = () => sent
const schools = ['江州大学', '江州理工大学', '江州大学东湖学院', '云山学院']
document.body.innerHTML = `<style>p{margin:20px;width:560px;position:relative}input{width:380px;height:28px}ul{position:absolute;left:90px;z-index:3;margin:0;padding:0;width:380px;background:#fff;border:1px solid #999;list-style:none}li{padding:6px}</style>
${['毕业院校', '研究方向', '籍贯代码', '实习单位', '获奖名称', '邮箱', '微信号', '工号']
  .map((name) => `<p>${name} <input id=${name}></p>`)
  .join('')}`
const fieldOf = (name) => document.getElementById(name)
const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

function offer(field, all, take) {
  field.parentNode.querySelector('ul')?.remove()
  if (!field.value || all.length === 0) return
  const list = document.createElement('ul')
  list.innerHTML = all.map((one) => `<li>${one}</li>`).join('')
  for (const item of list.children)
    item.onmousedown = () => {
      take(item.textContent)
      list.remove()
    }
  field.after(list)
}
const withText = (all, text) => all.filter((one) => one.includes(text))
const keep = (field, shown) => (text) => {
  sent[field.id] = text
  field.value = shown?.(text) ?? text
}
/** What nobody has chosen is forgotten. */
const forget = (field, within = 0) => {
  field.onblur = () =>
    setTimeout(() => {
      field.parentNode.querySelector('ul')?.remove()
      if (!sent[field.id]) field.value = ''
    }, within)
}

// Asks the site once no key has come for a while.
{
  const field = fieldOf('毕业院校')
  let timer
  field.oninput = () => {
    clearTimeout(timer)
    timer = setTimeout(async () => {
      await fetch(`/offers?wait=400&word=${field.value}`)
      offer(field, withText(schools, field.value), keep(field))
    }, 300)
  }
  forget(field)
}
// Looks itself whether the text has changed, as long as it has the keyboard.
{
  const field = fieldOf('研究方向')
  let last = ''
  field.onfocus = () => {
    const timer = setInterval(() => {
      if (field.value !== last)
        offer(field, withText(['机器学习', '编译原理'], field.value), keep(field))
      last = field.value
    }, 400)
    field.addEventListener('blur', () => clearInterval(timer), { once: true })
  }
}
// Shows nothing but the code of what was chosen.
{
  const field = fieldOf('籍贯代码')
  field.onkeyup = () =>
    setTimeout(() => {
      const all = ['江州市 330100', '云山市 330200']
      offer(
        field,
        withText(all, field.value),
        keep(field, (text) => text.split(' ')[1]),
      )
    }, 200)
  forget(field, 200)
}
// Several entries hold the text, and an own one may be written as well.
{
  const field = fieldOf('实习单位')
  field.oninput = async () => {
    sent[field.id] = field.value
    await pause(350)
    offer(field, withText(['云山科技（江州）', '云山科技（石桥）'], field.value), keep(field))
  }
  field.onblur = () => field.parentNode.querySelector('ul')?.remove()
}
// Offers others than what was typed, and takes that, too.
{
  const field = fieldOf('获奖名称')
  field.oninput = async () => {
    sent[field.id] = field.value
    await pause(250)
    offer(field, ['国家奖学金', '三好学生'], keep(field))
  }
  field.onblur = () => field.parentNode.querySelector('ul')?.remove()
}
for (const name of ['邮箱', '微信号']) {
  const field = fieldOf(name)
  let timer
  field.oninput = () => {
    sent[name] = field.value
    clearTimeout(timer)
    timer = setTimeout(() => fetch('/offers?wait=150'), 400)
  }
}
// Knows none, and forgets whatever is typed.
forget(fieldOf('工号'))
