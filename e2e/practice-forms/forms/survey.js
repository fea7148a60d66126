// A questionnaire: circles and boxes drawn as links before their words, the real ones out of sight; a table of
// choices, of which each is called after its row and its column; blanks within a sentence.
const sent = {}
window.answers = () => sent
const choice = (type, name, said) =>
  `<div class=c><span><a href="javascript:;"></a></span><input type=${type} name=${name} value=${said} hidden><div>${said}</div></div>`
const levels = ['精通', '熟练', '一般']
document.body.innerHTML = `<style>.c{display:flex;padding:7px;gap:9px;border:1px solid #ddd;width:300px}.c a{display:block;width:14px;height:14px;border:1px solid #777;border-radius:7px}.c .jqchecked{background:#26c}td,th{padding:5px 12px}</style>
<h4>1. 您的性别</h4><div>${['男', '女'].map((one) => choice('radio', 'gender', one)).join('')}</div>
<h4>2. 您从哪里了解到我们（可多选）</h4><div>${['宣讲会', '学长学姐', '官方网站'].map((one) => choice('checkbox', 'source', one)).join('')}</div>
<h4>3. 您的外语水平</h4><table><tr><th></th>${levels.map((one) => `<th>${one}</th>`).join('')}</tr>
${['英语', '日语'].map((name) => `<tr><td>${name}</td>${levels.map((one) => `<td><input type=radio name=${name} value=${one}></td>`).join('')}</tr>`).join('')}</table>
<h4>4. 请填空</h4><p>身高/体重 <input name=tall size=4>cm / <input name=heavy size=4>kg</p>`
for (const one of document.querySelectorAll('.c')) {
  const field = one.querySelector('input')
  one.onclick = () => {
    field.checked = field.type === 'radio' || !field.checked
    const all = [...document.querySelectorAll(`[name=${field.name}]`)]
    for (const { checked, parentElement } of all)
      parentElement.querySelector('a').classList.toggle('jqchecked', checked)
    const chosen = all.filter(({ checked }) => checked).map(({ value }) => value)
    sent[field.name] = field.type === 'radio' ? chosen[0] : chosen
  }
}
for (const field of document.querySelectorAll('table input, p input'))
  field.onchange = () => (sent[field.name] = field.value)
