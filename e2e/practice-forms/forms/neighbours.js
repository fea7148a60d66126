// Scales side by side, each with its number behind it and right before the next one; some go below nought.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `<style>section{display:flex;gap:4px;margin:40px 20px}.s{display:flex;align-items:center;gap:4px;width:250px}.s i{flex:1;height:4px;background:#ccc;position:relative}.s b{position:absolute;top:-6px;width:16px;height:16px;margin-left:-8px;border-radius:8px;background:#07f;cursor:pointer}</style><section></section><section></section>`
const [skills, views] = document.querySelectorAll('section')
function scale(row, name, [least, most], start) {
  const box = document.createElement('div')
  box.className = 's'
  box.innerHTML = `${name}<i><b></b></i><u></u>`
  row.append(box)
  const [line, knob, told] = ['i', 'b', 'u'].map((one) => box.querySelector(one))
  const put = (value) => {
    knob.style.left = `${((value - least) / (most - least)) * 100}%`
    told.textContent = value
  }
  const pull = ({ clientX }) => {
    const { x, width } = line.getBoundingClientRect()
    const part = Math.min(Math.max((clientX - x) / width, 0), 1)
    sent[name] = Math.round(least + part * (most - least))
    put(sent[name])
  }
  knob.onmousedown = () => {
    document.addEventListener('mousemove', pull)
    document.onmouseup = () => document.removeEventListener('mousemove', pull)
  }
  put(start)
}
scale(skills, '沟通', [0, 20], 5)
scale(skills, '协作', [0, 20], 14)
scale(skills, '写作', [0, 20], 6)
scale(views, '独立', [-10, 10], 0)
scale(views, '冒险', [-10, 10], 3)
