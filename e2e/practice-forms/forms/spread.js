// An old page: captions drawn apart, hints behind their fields, free rows below column headings, a code to copy.
const sent = {}
window.answers = () => sent
const text = (name) => `<input type=text name=${name}>`
const row = ([first, second]) =>
  `<tr><td>${text(first)}</td><td>${text(first.replace('from', 'school'))}</td><td>${second}</td></tr>`
document.body.innerHTML = `<style>td{border:1px solid #ccc;padding:4px}.l{background:#eee;text-align:right}.gray{color:#999}</style>
<table><tr><td class=l>姓　　名：</td><td>${text('name')}</td><td class=l>出生日期：</td><td>${text('birth')} <span class=gray>格式：1999-01-01</span></td></tr>
<tr><td class=l>籍　　贯：</td><td colspan=3>${text('home')}</td></tr>
<tr><td class=l>自我评价：</td><td colspan=3><textarea name=about></textarea><br><span class=gray>限500字以内</span></td></tr>
<tr><td class=l>特　　长：</td><td colspan=3>${text('talent')}</td></tr></table>
<table><tr><th>起始年月</th><th>学校名称</th><th>是否统招</th></tr>${['from0', 'from1', 'from2'].map((name) => row([name, `<select name=${name.replace('from', 'full')}><option value="">--请选择--<option>是<option>否</select>`])).join('')}</table>
<p>验　证　码：<input type=text name=validateCode size=6> <img alt="" width=90 height=30></p>`
document.body.onchange = ({ target }) => (sent[target.name] = target.value)
