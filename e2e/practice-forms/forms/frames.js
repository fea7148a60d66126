// The form stands in a frame, its declaration in a frame within, and one part comes from elsewhere.
document.body.innerHTML = `<h2>网申系统</h2><iframe id="form" width="700" height="500"></iframe>`
const sent = {}
window.answers = () => sent
const elsewhere = location.href.replace('127.0.0.1', 'localhost').replace('frames', 'guest')
addEventListener('message', ({ data }) => Object.assign(sent, data))
document.querySelector('#form').srcdoc = `
  <style>p{margin:14px}.list{border:1px solid #999;position:absolute;background:#fff}</style>
  <div style="height:300px">请如实填写</div>
  <p>姓名 <input onchange="parent.answers().name = this.value"></p>
  <p>学历 <select onchange="parent.answers().degree = this.value"><option>请选择</option><option>本科</option><option>硕士</option></select></p>
  <p>备注 <input></p>
  <p>籍贯 <span style="border:1px solid;cursor:pointer" onclick="this.nextElementSibling.hidden = false">请选择籍贯</span><span class="list" hidden><b style="display:block;cursor:pointer" onclick="parent.answers().home = this.textContent; this.parentNode.previousElementSibling.textContent = this.textContent; this.parentNode.hidden = true">江州</b></span></p>
  <iframe width="500" height="60" srcdoc="<label><input type=checkbox onchange='top.answers().agreed = this.checked'>本人承诺以上内容属实</label>"></iframe>
  <iframe width="500" height="80" src="${elsewhere}"></iframe>`
