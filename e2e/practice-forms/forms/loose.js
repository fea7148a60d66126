// Options that come late, in an element that holds other loose texts already.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:24px;position:relative;line-height:32px}.f span{border:1px solid #999;padding:5px 12px;cursor:pointer}.f i{font-style:normal;cursor:pointer;margin:0 8px}</style>
<div class=f id=degree>学历 <span>请选择</span><br>以最高学历为准<br>在读的也算<br></div>
<div class=f id=source>渠道 <span>请选择</span><br>可以不填<br>只选一项<br></div>`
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
