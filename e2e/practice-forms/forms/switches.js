// Switches that say 是 or 否 themselves, one that is nothing but painted boxes, and boxes before their words.
const sent = {
  move: '否',
  shift: '是',
  trip: false,
  news: true,
  fair: false,
  friend: false,
  far: false,
  post: true,
}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:24px;display:flex;gap:16px}.say{border:1px solid #999;border-radius:12px;padding:2px 14px;cursor:pointer;user-select:none}.box{display:block;width:44px;height:22px;border-radius:11px;background:#ccc}.box span{display:block;padding:2px}.box span span{width:18px;height:18px;padding:0;border-radius:9px;background:#fff}.tick{display:inline-block;width:14px;height:14px;border:1px solid #888;margin:0 6px;cursor:pointer}.sw{width:40px;height:22px;border-radius:11px;background:#bbb;position:relative;cursor:pointer}.sw:after{content:"";position:absolute;left:2px;top:2px;width:18px;height:18px;border-radius:9px;background:#fff}.sw.lit{background:#275}.sw.lit:after{left:20px}.box.far{background:#26c}.box.far span span{margin-left:22px}</style>
<div class=f><em>接受异地</em><span class=say id=move>否</span></div>
<div class=f><em>接受夜班</em><span class=say id=shift>是</span></div>
<div class=f><em>接受出差</em><span class=box id=trip><span><span></span></span></span></div>
<div class=f><em>接受外派</em><span class=sw id=far></span></div>
<div class=f><em>接收短信</em><span class="sw lit" id=post></span></div>
<div class=f><em>信息来源</em><div><i class=tick id=news></i>官方网站<i class=tick id=fair></i>校园宣讲会<i class=tick id=friend></i>学长推荐</div></div>`
for (const name of ['move', 'shift']) {
  const say = document.getElementById(name)
  say.onclick = () => (sent[name] = say.textContent = say.textContent === '是' ? '否' : '是')
}
const box = document.querySelector('#trip')
box.addEventListener('click', () => (sent.trip = box.classList.toggle('far')))
for (const name of ['far', 'post']) {
  const track = document.getElementById(name)
  track.onclick = () => (sent[name] = track.classList.toggle('lit'))
}
for (const name of ['news', 'fair', 'friend']) {
  const tick = document.getElementById(name)
  const draw = () => (tick.style.background = sent[name] ? '#26c' : '')
  draw()
  tick.onclick = () => {
    sent[name] = !sent[name]
    draw()
  }
}
