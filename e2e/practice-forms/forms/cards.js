// Choices as cards, marked by nothing but a colour; a number that only takes clicks; two lists with arrows between.
const sent = { months: 3 }
window.answers = () => sent
document.body.innerHTML = `<style>section{margin:16px}.c{display:inline-block;border:2px solid #ddd;border-radius:8px;width:190px;padding:10px;margin:6px;vertical-align:top}.c p{color:#888;margin:4px 0;font-size:12px}.pill{display:inline-block;padding:4px 12px;border-radius:14px;background:#f3f3f3;margin:4px}.sr{position:absolute;width:1px;height:1px;clip:rect(0 0 0 0);overflow:hidden}.t{display:inline-block}.t select{width:130px;height:110px}</style>
<section id=type><h4>应聘类型</h4><div class=c><b>校园招聘</b><p>面向 2027 届毕业生，提供完整的培养计划</p></div><div class=c><b>实习生招聘</b><p>每周至少出勤四天，表现优秀者可转正</p></div></section>
<section id=shift><h4>是否接受倒班</h4><label class=c><input class=sr type=radio name=s value=Y><b>接受</b><p>含夜班补贴</p></label><label class=c><input class=sr type=radio name=s value=N><b>不接受</b><p>仅白班</p></label></section>
<section id=good><h4>擅长方向（可多选）</h4>${['前端', '后端', '测试', '算法'].map((one) => `<span class=pill>${one}</span>`).join('')}</section>
<section><h4>可实习月数</h4><span id=less class=pill>－</span><span id=n>3</span><span id=more class=pill>＋</span></section>
<section><h4>感兴趣的部门</h4><div class=t><select id=left multiple><option>研发部<option>产品部<option>市场部</select></div> <button type=button id=add>添加 &gt;</button> <button type=button id=back>&lt; 移除</button> <div class=t><select id=right multiple></select></div></section>`
for (const card of document.querySelectorAll('#type .c'))
  card.onclick = () => {
    for (const one of document.querySelectorAll('#type .c'))
      one.style.borderColor = one === card ? '#26c' : ''
    sent.type = card.querySelector('b').textContent
  }
document.querySelector('#shift').onchange = ({ target }) => (sent.shift = target.value)
const good = new Set()
sent.good = []
for (const pill of document.querySelectorAll('#good .pill'))
  pill.onclick = () => {
    if (!good.delete(pill.textContent)) good.add(pill.textContent)
    pill.style.background = good.has(pill.textContent) ? '#cdf' : ''
    sent.good = [...good]
  }
const step = (by) => () => (document.querySelector('#n').textContent = sent.months += by)
document.querySelector('#less').onclick = step(-1)
document.querySelector('#more').onclick = step(1)
const [left, right] = [document.querySelector('#left'), document.querySelector('#right')]
const move = (from, to) => () => {
  to.append(...from.selectedOptions)
  sent.units = [...right.options].map((one) => one.text)
}
document.querySelector('#add').onclick = move(left, right)
document.querySelector('#back').onclick = move(right, left)
