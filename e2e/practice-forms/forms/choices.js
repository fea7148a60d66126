// Questions of a form that are answered by pressing one of some words: no box, no circle, no role; the chosen one
// is told by a class of the site's own, or by a colour. One caption stands loosely above its words, and lists have a
// sign behind what they show.
const sent = { 工作形式: [] }
window.answers = () => sent
const of = (tag, names) => names.map((one) => `<${tag} class=o>${one}</${tag}>`).join('')
const row = (name, inner) =>
  `<div class=row><div class=lab>${name}</div><div data-name=${name}>${inner}</div></div>`
document.body.innerHTML = `<style>.row{display:flex;margin:14px 0}.lab{width:130px}.o{display:inline-block;padding:4px 14px;border:1px solid #ddd;background:#fff;margin-right:8px}.act{border-color:#07f;color:#07f}ul{padding:0}.end{float:right}.t{display:inline-block;border:1px solid #999;width:160px;padding:4px;cursor:pointer}.s{position:fixed;bottom:0;border:1px solid;background:#fff}.s p{padding:8px;cursor:pointer}</style>
<div class=tabs><span class="o act">中文简历</span><span class=o>英文简历</span></div>
<div class=row><div class=lab>姓名</div><input></div>
<div class=row><div class=lab>学历证明</div><div>学信网报告 <i class=o>查看</i><i class=o>删除</i></div></div>
${row('每周天数', of('span', ['2天', '3天', '4天', '5天']))}
${row('到岗时间', of('button', ['随时', '一周内', '一个月内']))}
<p>工作形式（可多选）</p><ul data-name=工作形式>${of('li', ['到岗', '混合办公', '远程'])}</ul>
${row('工作性质', of('a', ['全职', '兼职']))}
<p>性别 <span class=t>女<i class=end>›</i></span></p>
<p>民族 <span class=t>汉族 ▾</span></p>
<div class=s hidden></div>`
for (const one of document.querySelectorAll('.o')) one.onclick = () => {}
document.querySelector('input').oninput = ({ target }) => (sent.name = target.value)
for (const box of document.querySelectorAll('[data-name]')) {
  const { name } = box.dataset
  box.addEventListener('click', ({ target }) => {
    if (target === box) return
    const isSeveral = Array.isArray(sent[name])
    for (const one of isSeveral ? [] : box.children) one.classList.remove('act')
    target.classList.toggle('act')
    const chosen = [...box.querySelectorAll('.act')].map((one) => one.textContent)
    sent[name] = isSeveral ? chosen : chosen[0]
  })
}
const sheet = document.querySelector('.s')
const options = { 性别: ['男', '女'], 民族: ['汉族', '满族'] }
let open
for (const one of document.querySelectorAll('.t'))
  one.onclick = () => {
    open = one
    const name = one.parentElement.firstChild.data.trim()
    sheet.hidden = false
    sheet.innerHTML = options[name].map((text) => `<p>${text}</p>`).join('')
  }
sheet.onclick = ({ target }) => {
  sheet.hidden = true
  const name = open.parentElement.firstChild.data.trim()
  // It was taken over from elsewhere.
  if (name === '性别') return
  sent[name] = target.textContent
  open.textContent = `${target.textContent} ▾`
}
