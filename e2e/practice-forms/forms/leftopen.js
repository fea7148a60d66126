// Lists in levels that lie over the next field, each of them closed in another way: by a press
// elsewhere, by a key, by another press on its field, or by nothing but a choice.
const sent = {}
window.answers = () => sent
const places = { 江南省: ['江州市', '云山市'], 北河省: ['石桥市', '白河市'] }
const ways = { 籍贯: 'elsewhere', 生源地: 'key', 户口所在地: 'again', 现居住地: 'choice' }
document.body.innerHTML = `<style>.f{margin:12px;position:relative;width:420px;height:28px}.v{display:inline-block;width:260px;border:1px solid #999;cursor:pointer;padding:3px}.pop{position:absolute;z-index:5;left:90px;top:28px;width:262px;height:130px;background:#fff;border:1px solid #999;display:flex}.pop ul{flex:1;margin:0;padding:0;list-style:none}.pop li{padding:5px;cursor:pointer}</style>
${Object.keys(ways)
  .map((name) => `<div class=f id=${name}>${name} <span class=v>请选择</span></div>`)
  .join('')}<div class=f>备注 <input id=more></div><div style="height:200px"></div>`
document.getElementById('more').oninput = ({ target }) => (sent.more = target.value)
for (const [name, way] of Object.entries(ways)) {
  const row = document.getElementById(name)
  const shown = row.querySelector('.v')
  const close = () => row.querySelector('.pop')?.remove()
  shown.onclick = () => {
    if (row.querySelector('.pop')) {
      if (way === 'again') close()
      return
    }
    const pop = document.createElement('div')
    pop.className = 'pop'
    pop.innerHTML = `<ul>${Object.keys(places)
      .map((one) => `<li>${one}</li>`)
      .join('')}</ul>`
    pop.onclick = ({ target }) => {
      const text = target.textContent
      if (places[text]) {
        pop.querySelectorAll('ul')[1]?.remove()
        pop.insertAdjacentHTML(
          'beforeend',
          `<ul>${places[text].map((one) => `<li data-of=${text}>${one}</li>`).join('')}</ul>`,
        )
      } else if (target.dataset.of) {
        sent[name] = shown.textContent = `${target.dataset.of}/${text}`
        close()
      }
    }
    row.append(pop)
  }
  if (way === 'elsewhere')
    document.addEventListener('mousedown', ({ target }) => row.contains(target) || close())
  if (way === 'key') document.addEventListener('keydown', ({ key }) => key === 'Escape' && close())
}
