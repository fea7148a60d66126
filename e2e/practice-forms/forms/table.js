// An old site: a table, lists that fill each other, a birthday in three lists, an editor in a frame.
document.body.innerHTML = `
<form onsubmit="return false"><table border="1" cellpadding="6">
  <tr><td align="right">姓　名：</td><td><input name="XM" size="12"></td><td align="right">性　别：</td><td><input type="radio" name="XB" value="1">男 <input type="radio" name="XB" value="2">女</td></tr>
  <tr><td align="right">出生日期：</td><td colspan="3"><select name="Y"></select>年 <select name="M"></select>月 <select name="D"></select>日</td></tr>
  <tr><td align="right">生源地：</td><td colspan="3"><select name="P"><option value="">请选择省份</option><option value="33">浙江省</option><option value="32">江苏省</option></select> <select name="C"><option value="">请选择城市</option></select></td></tr>
  <tr><td align="right">证件号码：</td><td colspan="3"><input name="ZJ" size="30"></td></tr>
  <tr><td align="right">外语等级：</td><td colspan="3"><input type="checkbox" name="WY" value="4">四级 <input type="checkbox" name="WY" value="6">六级 <input type="checkbox" name="WY" value="8">专八</td></tr>
  <tr><td align="right">个人简历：</td><td colspan="3"><iframe id="editor" width="500" height="120"></iframe></td></tr>
</table>
<h4>家庭成员</h4>
<table border="1"><tr><th>称谓</th><th>姓名</th><th>工作单位</th></tr>
  <tr><td><input name="F0"></td><td><input name="F1"></td><td><input name="F2"></td></tr>
  <tr><td><input name="G0"></td><td><input name="G1"></td><td><input name="G2"></td></tr></table>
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
