// Nothing but boxes: no labels, no roles, not even a hand over what can be clicked.
const sent = { skills: [] }
window.answers = () => sent
document.body.innerHTML = `
<style>
  .row { display: flex; gap: 12px; margin: 14px 30px; align-items: center }
  .name { width: 110px; text-align: right; color: #555 }
  .ring { width: 14px; height: 14px; border: 1px solid #999; border-radius: 50%; display: inline-block; margin-right: 4px }
  .square { width: 14px; height: 14px; border: 1px solid #999; display: inline-block; margin-right: 4px }
  .opt, .tick { display: inline-flex; align-items: center; margin-right: 18px }
  .on .ring, .on .square { background: #2a6 }
  .box { border: 1px solid #aaa; width: 240px; padding: 6px; position: relative }
  .list { position: absolute; left: 0; top: 100%; width: 100%; background: #fff; border: 1px solid #aaa; display: none; z-index: 3 }
  .open .list { display: block }
  .item { padding: 6px }
  .bar { width: 42px; height: 20px; background: #ccc; border-radius: 10px }
  .bar.on { background: #2a6 }
</style>
<div class="row"><div class="name">性别</div><div id="gender"><div class="opt"><i class="ring"></i>男</div><div class="opt"><i class="ring"></i>女</div></div></div>
<div class="row"><div class="name">婚姻状况</div><div class="box" id="married"><span>请选择</span><div class="list"><div class="item">未婚</div><div class="item">已婚</div></div></div></div>
<div class="row"><div class="name">外语语种</div><div id="skills"><div class="tick"><i class="square"></i>英语</div><div class="tick"><i class="square"></i>日语</div><div class="tick"><i class="square"></i>德语</div></div></div>
<div class="row"><div class="name">是否服从分配</div><div class="bar" id="flexible"></div></div>
<div class="row"><div class="name">户口所在地</div><div class="box" id="home"><span>请选择</span><div class="list"><div class="item">江州市</div><div class="item">云山市</div></div></div></div>`
for (const one of document.querySelectorAll('.opt')) {
  one.addEventListener('click', () => {
    for (const other of document.querySelectorAll('.opt'))
      other.classList.toggle('on', other === one)
    sent.gender = one.textContent
  })
}
for (const one of document.querySelectorAll('.tick')) {
  one.addEventListener('click', () => {
    one.classList.toggle('on')
    sent.skills = [...document.querySelectorAll('.tick.on')].map((each) => each.textContent)
  })
}
for (const box of document.querySelectorAll('.box')) {
  box.addEventListener('click', () => box.classList.toggle('open'))
  for (const item of box.querySelectorAll('.item')) {
    item.addEventListener('click', () => {
      sent[box.id] = item.textContent
      box.firstElementChild.textContent = item.textContent
    })
  }
}
document.querySelector('#flexible').addEventListener('click', ({ target }) => {
  sent.flexible = target.classList.toggle('on')
})
