// Experience is entered in dialogs; bars stick above and below, and the form scrolls within a box.
const sent = { educations: [] }
window.answers = () => sent
document.body.innerHTML = `
<style>
  body { margin: 0 } header, footer { position: fixed; left: 0; right: 0; height: 70px; background: #eef; z-index: 2; padding: 10px }
  header { top: 0 } footer { bottom: 0 } main { position: absolute; top: 0; bottom: 0; left: 0; right: 0; overflow: auto; padding: 90px 30px }
  .row { margin: 60px 0 } dialog { width: 480px } .veil { position: fixed; inset: 0; background: #0005; z-index: 9; display: flex; align-items: center; justify-content: center }
  .card { background: #fff; padding: 20px; width: 460px } a { color: #27f; cursor: pointer }
</style>
<header>示例集团 2027 校园招聘</header>
<main>
  <div class="row">姓名 <input id="name"></div>
  <div class="row">身高（cm） <input id="height" type="number"></div>
  <div class="row"><b>教育经历</b> <a id="add">+ 添加</a><ul></ul></div>
  <div class="row">紧急联系人 <input id="contact"></div>
  <div class="row">联系人电话 <input id="phone"></div>
  <div class="row">特长 <textarea id="strength"></textarea></div>
</main>
<footer><button type="button">保存</button> <button type="button" onclick="window.wasSent = true">提交</button></footer>`
for (const field of document.querySelectorAll('main input, main textarea')) {
  field.addEventListener('change', () => (sent[field.id] = field.value))
}
document.querySelector('#add').onclick = () => {
  const veil = document.createElement('div')
  veil.className = 'veil'
  veil.innerHTML = `<div class="card"><h3>添加教育经历</h3>
    <p>学校 <input name="school"></p><p>学历 <select name="degree"><option>请选择</option><option>本科</option><option>硕士</option></select></p>
    <p>起止时间 <input type="month" name="from"> - <input type="month" name="to"></p>
    <p><button type="button">取消</button> <button type="button">确定</button></p></div>`
  document.body.append(veil)
  const [cancel, done] = veil.querySelectorAll('button')
  cancel.onclick = () => veil.remove()
  done.onclick = () => {
    const entry = Object.fromEntries(
      [...veil.querySelectorAll('[name]')].map((one) => [one.name, one.value]),
    )
    sent.educations.push(entry)
    document.querySelector('ul').insertAdjacentHTML('beforeend', `<li>${entry.school}</li>`)
    veil.remove()
  }
}
