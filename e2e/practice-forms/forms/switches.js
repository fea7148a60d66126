// Switches that say 是 or 否 themselves, and one that is nothing but painted boxes.
const sent = { move: '否', shift: '是', trip: false }
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:24px;display:flex;gap:16px}.say{border:1px solid #999;border-radius:12px;padding:2px 14px;cursor:pointer;user-select:none}.box{display:block;width:44px;height:22px;border-radius:11px;background:#ccc}.box span{display:block;padding:2px}.box span span{width:18px;height:18px;padding:0;border-radius:9px;background:#fff}.box.far{background:#26c}.box.far span span{margin-left:22px}</style>
<div class=f><em>接受异地</em><span class=say id=move>否</span></div>
<div class=f><em>接受夜班</em><span class=say id=shift>是</span></div>
<div class=f><em>接受出差</em><span class=box id=trip><span><span></span></span></span></div>`
for (const name of ['move', 'shift']) {
  const say = document.getElementById(name)
  say.onclick = () => (sent[name] = say.textContent = say.textContent === '是' ? '否' : '是')
}
const box = document.querySelector('#trip')
box.addEventListener('click', () => (sent.trip = box.classList.toggle('far')))
