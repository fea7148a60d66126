// Options that come late, in an element that holds other loose texts already; words that go before their field.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:24px;position:relative;line-height:32px}.f span{border:1px solid #999;padding:5px 12px;cursor:pointer}.f i{font-style:normal;cursor:pointer;margin:0 8px}</style>
<div class=f id=degree>学历 <span>请选择</span><br>以最高学历为准<br>在读的也算<br></div>
<div class=f id=source>渠道 <span>请选择</span><br>可以不填<br>只选一项<br></div>
<div><b>技能</b> <em id=skills></em> <input id=skill placeholder="输入后按回车"> <b>备注</b> <input id=more></div>`
const options = { degree: ['本科', '硕士', '博士'], source: ['宣讲会', '内推', '招聘网站'] }
for (const [name, all] of Object.entries(options)) {
  const box = document.getElementById(name)
  const shown = box.querySelector('span')
  shown.onclick = () => {
    if (box.querySelector('i')) return
    setTimeout(() => {
      for (const one of all) {
        const item = document.createElement('i')
        item.textContent = one
        item.onclick = () => {
          sent[name] = shown.textContent = one
          for (const each of box.querySelectorAll('i')) each.remove()
        }
        box.append(item)
      }
    }, 700)
  }
}
document.getElementById('skill').onkeydown = ({ key, target }) => {
  if (key !== 'Enter') return
  sent.skills = [...(sent.skills ?? []), target.value]
  document.getElementById('skills').innerHTML = sent.skills.map((one) => `<u>${one}</u> `).join('')
  target.value = ''
}
document.getElementById('more').onchange = ({ target }) => (sent.more = target.value)
