// Everything comes late: options, further questions, and a veil after each answer.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `
<style>
  .row{margin:16px 30px;transition:transform .3s,opacity .3s} .row.new{transform:translateX(300px)}
  .select{display:inline-block;border:1px solid #999;width:200px;padding:6px;cursor:pointer;position:relative}
  ul{position:absolute;left:0;top:100%;margin:0;padding:0;background:#fff;border:1px solid #999;width:210px;z-index:2} li{list-style:none;padding:6px}
  .veil{position:fixed;inset:0;background:#fff9;z-index:8} .editor{border:1px solid #999;width:400px;min-height:80px;padding:6px}
</style>
<form onsubmit="return false"></form>`
const form = document.querySelector('form')
const options = {
  degree: ['本科', '硕士'],
  source: ['校园宣讲会', '内部推荐', '招聘网站'],
  supervisor: ['有', '无'],
}
const titles = { degree: '学历层次', source: '了解渠道', supervisor: '有无导师推荐' }
function busy() {
  const veil = document.createElement('div')
  veil.className = 'veil'
  veil.textContent = '保存中…'
  document.body.append(veil)
  setTimeout(() => veil.remove(), 500)
}
function ask(name) {
  const row = document.createElement('div')
  row.className = 'row new'
  row.innerHTML = `<span>${titles[name]}</span> <div class="select"><span>请选择</span></div>`
  form.append(row)
  setTimeout(() => row.classList.remove('new'), 20)
  const select = row.querySelector('.select')
  select.onclick = () => {
    if (select.querySelector('ul')) return
    const list = document.createElement('ul')
    list.innerHTML = '<li>加载中…</li>'
    select.append(list)
    setTimeout(() => {
      list.innerHTML = options[name].map((text) => `<li>${text}</li>`).join('')
      for (const item of list.children) {
        item.onclick = (event) => {
          event.stopPropagation()
          sent[name] = item.textContent
          select.firstElementChild.textContent = item.textContent
          list.remove()
          busy()
          if (name === 'degree' && item.textContent === '硕士')
            setTimeout(() => ask('supervisor'), 400)
        }
      }
    }, 900)
  }
}
ask('degree')
ask('source')
form.insertAdjacentHTML(
  'beforeend',
  '<div class="row"><span>求职信</span><div class="editor" contenteditable="true"></div></div>',
)
document.querySelector('.editor').oninput = ({ target }) => (sent.letter = target.innerText)

// A list of more than a page may be silent for: it draws only what it shows, a while after it was moved.
const courses = Array.from({ length: 700 }, (_, at) => `课程 ${at + 1}`)
form.insertAdjacentHTML(
  'beforeend',
  '<div class="row"><span>主修课程</span> <div class="select course">请选择</div></div>',
)
const course = document.querySelector('.course')
course.onclick = () => {
  if (document.querySelector('.rows')) return
  const { left, bottom } = course.getBoundingClientRect()
  const list = document.createElement('div')
  list.className = 'rows'
  list.style = `position:fixed;left:${left}px;top:${bottom}px;width:210px;height:200px;overflow:auto;background:#fff`
  list.innerHTML = `<div style="position:relative;height:${courses.length * 25}px"></div>`
  const draw = () => {
    const first = Math.floor(list.scrollTop / 25)
    list.firstElementChild.innerHTML = courses
      .slice(first, first + 9)
      .map(
        (text, at) =>
          `<div role="option" style="position:absolute;top:${(first + at) * 25}px;height:25px">${text}</div>`,
      )
      .join('')
  }
  list.onscroll = () => setTimeout(draw, 250)
  list.onclick = ({ target }) => {
    sent.course = course.textContent = target.textContent
    list.remove()
  }
  document.body.append(list)
  draw()
}
