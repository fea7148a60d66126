// Boxes and circles of an old library: the real ones are hidden, and what is drawn behind them has a sign of a font,
// a grey ground and a framed mark at its end, like a scale or a list.
document.body.innerHTML = `<style>.r{display:flex;margin:14px}.r>b{width:110px;font-weight:400}.r input{display:none}.box{position:relative;display:inline-block;padding-right:30px;margin-right:10px;height:28px;cursor:pointer}.box span{display:inline-block;height:28px;padding:0 10px;background:#d2d2d2}.box i{position:absolute;right:0;top:0;width:28px;height:26px;border:1px solid #d2d2d2;border-left:0}.on span,.on i{background:#5fb878}.circle{display:inline-block;cursor:pointer;margin-right:10px}.circle *{display:inline-block}</style>
<div class=r><b>能否倒班</b><div>${['能', '不能'].map((one) => `<input type=radio name=shift title=${one}><div class=circle><i>\uE63F</i><div>${one}</div></div>`).join('')}</div></div>
<div class=r><b>持有证书</b><div>${['船员证', '叉车证', '电工证'].map((one) => `<input type=checkbox name=papers title=${one}><div class=box><span>${one}</span><i></i></div>`).join('')}</div></div>`
const chosen = (name) =>
  [...document.querySelectorAll(`[name=${name}]:checked`)].map(({ title }) => title)
window.answers = () => ({ shift: chosen('shift').join(), papers: chosen('papers') })
const draw = () => {
  for (const one of document.querySelectorAll('.box')) {
    one.classList.toggle('on', one.previousElementSibling.checked)
  }
  for (const one of document.querySelectorAll('.circle i')) {
    one.textContent = one.parentElement.previousElementSibling.checked ? '\uE643' : '\uE63F'
  }
}
document.querySelector('[title=电工证]').checked = true
for (const one of document.querySelectorAll('.box, .circle')) {
  one.onclick = () => {
    const { type, checked } = one.previousElementSibling
    one.previousElementSibling.checked = type === 'radio' || !checked
    draw()
  }
}
draw()
