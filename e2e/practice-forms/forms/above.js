// Captions lie in the row above their fields, in the page's own styles, or below what they name.
document.body.innerHTML = `
<style>td{padding:4px 10px} .cards td{display:block} .cards td::before{content:attr(data-label);display:inline-block;width:110px} .float{position:relative;margin:24px 10px;width:300px} .float input{width:100%;height:34px;padding-top:12px} .float label{position:absolute;left:6px;top:0;font-size:12px;color:#777;pointer-events:none}</style>
<form onsubmit="return false">
<table>
 <tr><td>姓名<i>*</i></td><td>姓名拼音</td><td>身高（cm）</td></tr>
 <tr><td><input name=a></td><td><input name=b></td><td><input name=c></td></tr>
 <tr><td>籍贯</td><td>民族</td><td>紧急联系人电话</td></tr>
 <tr><td><input name=d></td><td><select name=e><option>请选择<option>汉族<option>满族</select></td><td><input name=f></td></tr>
</table>
<table class=cards><tr><td data-label="期望月薪"><input name=g></td><td data-label="到岗时间"><input name=h></td></tr></table>
<div class=float><input name=i placeholder=" "><label>英文名</label></div>
<div class=float><input name=j placeholder=" "><label>微信号</label></div>
<h3>家庭情况</h3>
<div class=float><div><input name=n></div><label>父亲姓名</label></div>
<div class=float><div><input name=o></div><label>母亲姓名</label></div>
<h3>语言能力</h3>
<table border=1><tr><th></th><th>精通</th><th>熟练</th><th>一般</th></tr>
 <tr><td>英语</td><td><input type=radio name=k value=3></td><td><input type=radio name=k value=2></td><td><input type=radio name=k value=1></td></tr>
 <tr><td>日语</td><td><input type=radio name=l value=3></td><td><input type=radio name=l value=2></td><td><input type=radio name=l value=1></td></tr></table>
<div><input type=checkbox name=m value=1 id=m><label for=m>我已阅读并同意<a href="/policy">《隐私政策》</a>和<a href="/use">《用户协议》</a></label></div>
</form>`
window.answers = () => Object.fromEntries(new FormData(document.forms[0]))
