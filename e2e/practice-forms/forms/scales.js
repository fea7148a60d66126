// Scales as sites draw them themselves: a knob on a line that says nothing of itself. One takes only
// a pull, one only a press; numbers stand beside them, over the knob while the pointer is there, or
// nowhere but at the ends; one has words for its steps, and one a knob for each end. Stars are buttons
// of the form, or circles that stand in the reverse order. The browser's own scale takes only numbers.
const sent = {}
window.answers = () => ({ ...sent, commute: document.querySelector('[type=range]').valueAsNumber })
const knob = '<b></b>'
const field = (name, inner) => `<div class=f id=${name}>${inner}</div>`
document.body.innerHTML = `
<style>
  .f { width: 700px; height: 50px; margin: 20px; display: flex; gap: 20px; align-items: center }
  em { width: 90px }
  .all { flex: 1; position: relative }
  .line { height: 4px; background: #ccc; position: relative; cursor: pointer }
  b { position: absolute; top: -6px; width: 16px; height: 16px; margin-left: -8px; border-radius: 8px; background: #07f }
  b i { display: none; position: absolute; top: -24px }
  b:hover i { display: block }
  #commute { margin-top: 90px }
  .reverse { display: flex; flex-direction: row-reverse }
  .on { color: #fa0 }
  .marks { position: absolute; top: 14px; width: 100%; display: flex; justify-content: space-between; font-size: 12px }
</style>
${field('english', `<em>英语水平</em><div class=line style="flex:1">${knob}</div><u></u>`)}
${field('computer', `<em>计算机水平</em><div class=line style="flex:1"><b><i></i></b></div>`)}
${field('team', `<em>团队规模</em><div class=all><div class=line>${knob}</div><div class=marks><u>0</u><u>200</u></div></div>`)}
${field('degree', `<em>最低学历</em><div class=all><div class=line>${knob}</div><div class=marks><u>专科</u><u>本科</u><u>硕士</u></div></div>`)}
${field('writing', `<em>写作能力</em><form>${'<button>★</button>'.repeat(5)}</form>`)}
${field('speaking', `<em>表达能力</em><form class=reverse>${'<input type=radio name=speaking>'.repeat(5)}</form>`)}
${field('salary', `<em>期望月薪</em><div class=line style="flex:1">${knob}${knob}</div><u></u>`)}
${field('commute', '<em>通勤时间</em><input type=range value=20>')}`

function scale(
  name,
  { most, step = 1, start = [0], isPressed = true, isPulled = true, say = () => {} },
) {
  const row = document.getElementById(name)
  const line = row.querySelector('.line')
  const knobs = [...line.querySelectorAll('b')]
  const values = [...start]
  const put = (at, { clientX }) => {
    const { x, width } = line.getBoundingClientRect()
    const part = Math.min(Math.max((clientX - x) / width, 0), 1)
    values[at] = Math.round((part * most) / step) * step
    sent[name] = values.length > 1 ? [...values] : values[0]
    draw()
  }
  const draw = () => {
    for (const [at, one] of knobs.entries()) one.style.left = `${(values[at] / most) * 100}%`
    say(row, values)
  }
  if (isPressed) line.addEventListener('click', (event) => put(0, event))
  for (const [at, one] of knobs.entries()) {
    one.onmousedown = () => {
      const pull = (event) => isPulled && put(at, event)
      document.addEventListener('mousemove', pull)
      document.onmouseup = () => document.removeEventListener('mousemove', pull)
    }
  }
  draw()
}

const beside = (write) => (row, values) => (row.querySelector('u').textContent = write(values))
const over = (row, [value]) => (row.querySelector('i').textContent = value)
scale('english', { most: 100, isPressed: false, say: beside(([value]) => `${value} 分`) })
scale('computer', { most: 10, isPulled: false, say: over })
scale('team', { most: 200, step: 10 })
scale('degree', { most: 2 })
scale('salary', {
  most: 50,
  start: [5, 40],
  isPressed: false,
  say: beside(([from, to]) => `${from}K - ${to}K`),
})

const ranks = [...document.querySelectorAll('#writing button')]
for (const [at, star] of ranks.entries()) {
  star.onclick = () => {
    sent.writing = at + 1
    for (const [other, one] of ranks.entries()) one.classList.toggle('on', other <= at)
  }
}
document.querySelector('#writing form').onsubmit = () => (sent.wasSubmitted = true)
for (const [at, star] of document.querySelectorAll('#speaking input').entries()) {
  star.onchange = () => (sent.speaking = 5 - at)
}
