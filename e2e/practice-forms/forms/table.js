// An old site: a table, lists that fill each other, a birthday in three lists, an editor in a frame,
// cities ticked in a box that a button beside their field opens, boxes named by the head of their column.
document.body.innerHTML = `
<form onsubmit="return false"><table border="1" cellpadding="6">
  <tr><td align="right">姓　名：</td><td><input name="XM" size="12"></td><td align="right">性　别：</td><td><input type="radio" name="XB" value="1">男 <input type="radio" name="XB" value="2">女</td></tr>
  <tr><td align="right">出生日期：</td><td colspan="3"><select name="Y"></select>年 <select name="M"></select>月 <select name="D"></select>日</td></tr>
  <tr><td align="right">生源地：</td><td colspan="3"><select name="P"><option value="">请选择省份</option><option value="33">浙江省</option><option value="32">江苏省</option></select> <select name="C"><option value="">请选择城市</option></select></td></tr>
  <tr><td align="right">证件号码：</td><td colspan="3"><input name="ZJ" size="30"></td></tr>
  <tr><td align="right">外语等级：</td><td colspan="3"><input type="checkbox" name="WY" value="4">四级 <input type="checkbox" name="WY" value="6">六级 <input type="checkbox" name="WY" value="8">专八</td></tr>
  <tr><td align="right">个人简历：</td><td colspan="3"><iframe id="editor" width="500" height="120"></iframe></td></tr>
  <tr><td align="right">意向城市：</td><td colspan="3"><input name="CS" readonly> <input type="button" value="选择" onclick="document.getElementById(&quot;cities&quot;).hidden = false"></td></tr>
</table>
<div id="cities" hidden style="position:absolute;left:120px;top:60px;background:#fff;border:1px solid #369;padding:12px">${['上海', '杭州', '成都'].map((one) => `<input type="checkbox" value="${one}">${one}`).join(' ')}
  <p><input type="button" value="确定"> <input type="button" value="取消"></p></div>
<h4>家庭成员</h4>
<table border="1"><tr><th>称谓</th><th>姓名</th><th>工作单位</th><th>是否同住</th></tr>
  <tr><td><input name="F0"></td><td><input name="F1"></td><td><input name="F2"></td><td><input type="checkbox" name="F3"></td></tr>
  <tr><td><input name="G0"></td><td><input name="G1"></td><td><input name="G2"></td><td><input type="checkbox" name="G3"></td></tr></table>
<input type="submit" value=" 提 交 "></form>`
const form = document.forms[0]
const numbers = (from, to) => Array.from({ length: to - from + 1 }, (_, at) => from + at)
for (const [name, from, to] of [
  ['Y', 1980, 2010],
  ['M', 1, 12],
  ['D', 1, 31],
]) {
  form.elements[name].append(
    new Option('--', ''),
    ...numbers(from, to).map((one) => new Option(one, one)),
  )
}
const cities = { 33: ['杭州市', '宁波市'], 32: ['南京市', '苏州市'] }
form.elements.P.onchange = ({ target }) => {
  setTimeout(() => {
    const texts = cities[target.value] ?? []
    form.elements.C.replaceChildren(
      new Option('请选择城市', ''),
      ...texts.map((text, at) => new Option(text, `${target.value}0${at + 1}`)),
    )
  }, 300)
}
const box = document.getElementById('cities')
const [confirm, cancel] = box.querySelectorAll('[type=button]')
cancel.onclick = () => (box.hidden = true)
confirm.onclick = () => {
  const ticked = [...box.querySelectorAll(':checked')].map(({ value }) => value)
  form.elements.CS.value = ticked.join(',')
  box.hidden = true
}
const editor = document.querySelector('#editor').contentDocument
editor.open()
editor.write('<body><p><br></p></body>')
editor.close()
editor.designMode = 'on'
window.answers = () => {
  const data = new FormData(form)
  return {
    ...Object.fromEntries(data),
    WY: data.getAll('WY'),
    editor: editor.body.innerText.trim(),
  }
}
