// Plain fields one above the other in a narrow box: a year is no start of a time that ends below it.
window.answers = () =>
  Object.fromEntries(Array.from(document.querySelectorAll('input'), ({ id, value }) => [id, value]))
document.body.innerHTML = `<style>span{display:block;margin:20px}input{width:200px;height:16px}b{font-weight:400;display:block;height:22px}</style>
<span><b>出生年份 <input id=year></b><b>性别 <input id=gender></b></span>
<span><b>毕业时间 <input id=end></b><b>职务 <input id=post></b></span>`
