// An old form: one label around a question and all of its circles, an upload that nothing but its own
// button names, a diploma's lasting number beside a code for now, words that stand outside of the field
// that has taken them, and a list whose page says beside it why it keeps to another choice.
document.body.innerHTML = `
<style>
  .row { margin: 16px 30px; display: flex; gap: 12px }
  .button, .box, .list div { border: 1px solid #27f; padding: 4px 12px; cursor: pointer }
  .box::after { content: ''; display: inline-block; margin-left: 80px; border: 5px solid; border-color: #999 transparent transparent }
  .list { position: relative }
  .list div { position: absolute; top: 34px; background: #fff }
  .word { background: #eef; padding: 2px 6px; margin-right: 4px }
  em { color: #d33; font-style: normal }
</style>
<h2>产品经理</h2><p>上海 · 校招 · 2027届</p>
<form>
  <div class="row"><span class="button">上传简历</span><input type="file" name="file" hidden></div>
  <div class="row"><label>性别：<input type="radio" name="sex" value="男">男 <input type="radio" name="sex" value="女">女</label></div>
  <div class="row"><span>学历证书编号</span><input name="number"></div>
  <div class="row"><span>学历证书在线验证码</span><input name="lasting"></div>
  <div class="row"><span>手机号</span><input name="phone"><button type="button">获取验证码</button></div>
  <div class="row"><span>短信验证码</span><input name="now"></div>
  <div class="row"><span>技能</span><div><span id="words"></span><br><input id="word" placeholder="输入后按回车"></div></div>
  <div class="row"><span>宿舍</span><div class="list"><section class="box">不需要</section><div hidden>单人间</div></div><em></em></div>
</form>`
const [form] = document.forms
const skills = []
window.answers = () => ({
  ...Object.fromEntries(
    [...new FormData(form)].map(([name, value]) => [name, value.name ?? value]),
  ),
  skills,
  room: document.querySelector('.box').textContent,
})
document.querySelector('.button').onclick = () => form.file.click()
const word = document.querySelector('#word')
word.onkeydown = (event) => {
  if (event.key !== 'Enter') return
  event.preventDefault()
  skills.push(word.value)
  word.value = ''
  document.querySelector('#words').innerHTML = skills
    .map((text) => `<span class="word">${text}</span>`)
    .join('')
}
const room = document.querySelector('.list div')
document.querySelector('.box').onclick = () => (room.hidden = false)
room.onclick = () => {
  room.hidden = true
  document.querySelector('em').textContent = '单人间请入职后申请'
}
