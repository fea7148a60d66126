// Lists side by side under one caption, drawn anew as soon as the one before them changes; far down a
// page that moves to make room for what they open.
const sent = {}
window.answers = () => sent
const places = {
  江南省: { 江州市: ['东湖区', '西山区'], 云山市: ['南城区', '北城区'] },
  北河省: { 石桥市: ['桥东区', '桥西区'], 白河市: ['临河区', '东湖区'] },
}
document.body.innerHTML = `<style>.row{margin:24px;display:flex;gap:8px;align-items:center}.row em{font-style:normal;width:90px}.pick{position:relative;border:1px solid #999;width:130px;padding:5px;cursor:pointer}.pick ul{position:absolute;left:-1px;top:100%;z-index:4;background:#fff;border:1px solid #999;margin:0;padding:0;width:140px;list-style:none}.pick li{padding:5px}</style>
<div style="height:440px"></div><div class=row><em>籍贯</em><span id=home></span></div>
<div class=row><em>现居住地</em><span id=now style="display:flex;gap:8px"></span></div><div style="height:900px"></div>`
const nextOf = ([province, city]) =>
  province ? (city ? places[province][city] : Object.keys(places[province])) : Object.keys(places)
const words = ['请选择省', '请选择市', '请选择区']
function drawNative(chosen) {
  const home = document.querySelector('#home')
  home.innerHTML = words
    .slice(0, chosen.length + 1)
    .map((word, at) => {
      const all = nextOf(chosen.slice(0, at))
      const items = all.map((one) => `<option ${one === chosen[at] ? 'selected' : ''}>${one}`)
      return `<select><option value="">${word}</option>${items.join('')}</select>`
    })
    .join(' ')
  for (const [at, list] of [...home.children].entries())
    list.onchange = () => {
      const now = [...chosen.slice(0, at), list.value]
      sent.home = now.join('-')
      setTimeout(() => drawNative(now), 200)
    }
}
function drawOwn(chosen) {
  const now = document.querySelector('#now')
  now.innerHTML = words
    .map((word, at) => `<div class=pick><span>${chosen[at] ?? word}</span></div>`)
    .join('')
  for (const [at, pick] of [...now.children].entries())
    pick.onclick = () => {
      if (at > chosen.length || pick.querySelector('ul')) return
      for (const open of now.querySelectorAll('ul')) open.remove()
      const list = document.createElement('ul')
      list.innerHTML = nextOf(chosen.slice(0, at))
        .map((one) => `<li>${one}</li>`)
        .join('')
      for (const item of list.children)
        item.onclick = (event) => {
          event.stopPropagation()
          const all = [...chosen.slice(0, at), item.textContent]
          sent.now = all.join('-')
          drawOwn(all)
        }
      pick.append(list)
    }
}
drawNative([])
drawOwn([])
