// Fields for files: hidden, twice for one upload, made only at the click, and in a dropping place; one
// goes up only by a button of its own.
const sent = { twin: [] }
window.answers = () => sent
document.body.innerHTML = `
<style>.row{margin:20px 30px} .zone{border:1px dashed #999;padding:24px;width:300px;text-align:center;cursor:pointer} .btn{display:inline-block;border:1px solid #27f;color:#27f;padding:6px 12px;cursor:pointer}</style>
<div class="row"><div>个人简历</div><div class="zone"><input type="file" id="resume" style="display:none"><p>点击或拖拽文件到这里上传</p></div></div>
<div class="row"><div>成绩单</div><span class="btn">选择文件<input type="file" class="twin" hidden></span><input type="file" class="twin" style="position:absolute;opacity:0;width:0;height:0"></div>
<div class="row"><div>证件照</div><span class="btn" id="photo">上传照片</span></div>
<div class="row"><div>作品集</div><input type="file" id="works"><button type="button">上传</button></div>`
document.querySelector('#works + button').onclick = () =>
  (sent.works = document.querySelector('#works').files[0].name)
const zone = document.querySelector('.zone')
const resume = document.querySelector('#resume')
zone.onclick = () => resume.click()
resume.onclick = (event) => event.stopPropagation()
resume.onchange = () => {
  sent.resume = resume.files[0].name
  zone.lastElementChild.textContent = `已上传：${resume.files[0].name}`
  resume.value = ''
}
for (const one of document.querySelectorAll('.twin'))
  one.onchange = () => sent.twin.push(one.files[0].name)
document.querySelector('#photo').onclick = ({ target }) => {
  const input = document.createElement('input')
  input.type = 'file'
  input.onchange = () => {
    sent.photo = input.files[0].name
    target.textContent = input.files[0].name
  }
  input.click()
}
