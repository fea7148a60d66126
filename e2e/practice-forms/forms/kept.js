// The page keeps the form by itself, and says when, just as a list of its own opens.
const sent = {}
window.answers = () => sent
const times = ['一周内', '两周内', '一个月内']
document.body.innerHTML = `<style>div{width:240px}ul{margin:0;padding:0;border:1px solid #999;list-style:none}li,span{display:block;padding:8px;cursor:pointer}footer{margin-top:240px}</style>
<label>到岗时间</label><div><span tabindex=0>请选择</span></div><footer>填写内容将自动保存</footer>`
const [box, shown] = ['div', 'span'].map((name) => document.querySelector(name))
shown.onclick = () => {
  if (box.querySelector('ul')) {
    box.querySelector('ul').remove()
    return
  }
  document.querySelector('footer').firstChild.data = '已自动保存 04:06:44'
  box.insertAdjacentHTML('beforeend', `<ul>${times.map((one) => `<li>${one}</li>`).join('')}</ul>`)
  for (const item of box.querySelectorAll('li'))
    item.onclick = () => {
      sent.start = shown.textContent = item.textContent
      box.querySelector('ul').remove()
    }
}
