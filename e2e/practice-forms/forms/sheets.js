// A phone's form that listens from afar: rows without a hand over them open sheets, and some of them
// show nothing before something is chosen, and one is a link that leads nowhere. The page's menu is drawn like them, and is no part of the form.
const sent = { name: '' }
window.answers = () => sent
const options = {
  最高学历: ['专科', '本科', '硕士'],
  民族: ['汉族', '回族', '满族'],
  政治面貌: ['群众', '共青团员', '中共党员'],
  性别: ['男', '女'],
  是否住校: ['是', '否'],
}
const row = (text, value = '') =>
  `<li class="item"><b>${text}</b><span>${value}</span><i class="arrow"></i></li>`
document.body.innerHTML = `
<style>
  body { margin: 0; width: 390px }
  ul { margin: 0; padding: 0; list-style: none }
  .item, .way { display: flex; padding: 14px; border-bottom: 1px solid #eee }
  b { flex: 1; font-weight: normal }
  input { border: 0; text-align: right }
  .must::before { content: '*'; color: #e33 }
  .arrow { width: 8px; height: 8px; margin: 5px; border: solid #aaa; border-width: 1px 1px 0 0; transform: rotate(45deg) }
  a { color: inherit; text-decoration: none }
  a > span { position: relative }
  a > span::after { content: ''; position: absolute; right: 0; width: 8px; height: 8px; background: #aaa }
  .veil { position: fixed; inset: 0; background: #0006 }
  .sheet { position: absolute; bottom: 0; left: 0; right: 0; background: #fff }
  .sheet p { margin: 0; padding: 14px; text-align: center; border-top: 1px solid #eee }
</style>
<ul>${['我的简历', '投递记录'].map((text) => row(text).replace('item', 'way')).join('')}</ul>
<h3>基本信息</h3>
<ul>
  <li class="item"><b class="must">姓名</b><input placeholder="必填"></li>
  ${row('最高学历').replace('<b>', '<b class="must">')}${row('民族').replace('<li', '<a href="javascript:"').replace('</li>', '</a>').replace('<i class="arrow"></i>', '')}${row('政治面貌', '必选')}${row('性别', '男')}${row('是否住校', '是')}
</ul>
<div class="veil" hidden><div class="sheet"></div></div>`
const veil = document.querySelector('.veil')
document.querySelector('input').oninput = ({ target }) => (sent.name = target.value)
let open
document.body.addEventListener('click', ({ target }) => {
  const name = target.closest('.item')?.querySelector('b').textContent
  if (target.matches('.sheet p')) {
    sent[open.querySelector('b').textContent] = target.textContent
    open.querySelector('span').textContent = target.textContent
  }
  veil.hidden = !(name in options)
  if (veil.hidden) return
  open = target.closest('.item')
  veil.firstElementChild.innerHTML = options[name].map((text) => `<p>${text}</p>`).join('')
})
