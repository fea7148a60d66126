// A phone page with wheels that only fingers turn, some with a single year
// or with months that come a moment later, and sheets from below.
const sent = {}
window.answers = () => sent
document.body.innerHTML = `
<style>
  body { margin: 0; font-size: 15px }
  .cell { display: flex; justify-content: space-between; padding: 14px; border-bottom: 1px solid #eee }
  .veil { position: fixed; inset: 0; background: #0006; display: none; z-index: 5 }
  .sheet { position: absolute; left: 0; right: 0; bottom: 0; background: #fff }
  .tools { display: flex; justify-content: space-between; padding: 12px; color: #27f }
  .wheels { display: flex; height: 200px; overflow: hidden; position: relative }
  .wheel { flex: 1; height: 200px; overflow: hidden; text-align: center; position: relative }
  .shade { position: absolute; inset: 0; background: linear-gradient(#fffa, #fff0, #fffa) }
  .wheel div { height: 40px; line-height: 40px }
  .line { position: absolute; top: 80px; left: 0; right: 0; height: 40px; border: 1px solid #ccc; border-width: 1px 0; pointer-events: none }
  .choice { padding: 16px; text-align: center; border-top: 1px solid #eee }
</style>
<div class="cell" data-name="birthday"><span>出生年月</span><em>请选择</em></div>
<div class="cell" data-name="start"><span>到岗日期</span><em>请选择</em></div>
<div class="cell" data-name="end"><span>毕业年月</span><em>请选择</em></div>
<div class="cell" data-name="nation"><span>民族</span><em>请选择</em></div>
<div class="cell" data-name="degree"><span>最高学历</span><em>请选择</em></div>
<div class="cell"><span>姓名</span><input placeholder="请输入真实姓名" oninput="answers().name = this.value"></div>
<div class="veil"></div>`
const veil = document.querySelector('.veil')
const numbers = (from, to, mark) =>
  Array.from({ length: to - from + 1 }, (_, at) => String(from + at).padStart(2, '0') + mark)
const wheels = {
  birthday: [numbers(1990, 2012, '年'), numbers(1, 12, '月')],
  start: [numbers(2027, 2027, '年'), numbers(1, 12, '月'), numbers(1, 31, '日')],
  end: [numbers(2020, 2030, '年'), numbers(1, 12, '月')],
  nation: [
    [
      '汉族',
      '蒙古族',
      '回族',
      '藏族',
      '维吾尔族',
      '苗族',
      '彝族',
      '壮族',
      '布依族',
      '朝鲜族',
      '满族',
      '侗族',
    ],
  ],
}
function turn(texts) {
  const wheel = document.createElement('div')
  wheel.className = 'wheel'
  const items = document.createElement('section')
  items.innerHTML = texts.map((text) => `<div>${text}</div>`).join('')
  const shade = document.createElement('i')
  shade.className = 'shade'
  wheel.append(items, shade)
  let place = 0
  let from = 0
  let start = 0
  const draw = (y, time) => {
    items.style.transition = `transform ${time}ms`
    items.style.transform = `translate3d(0, ${80 - y}px, 0)`
  }
  draw(0, 0)
  wheel.addEventListener('touchstart', (event) => {
    from = event.touches[0].clientY
    start = place * 40
  })
  wheel.addEventListener('touchmove', (event) => {
    event.preventDefault()
    draw(start - event.touches[0].clientY + from, 0)
    wheel.by = from - event.touches[0].clientY
  })
  wheel.addEventListener('touchend', () => {
    place = Math.max(0, Math.min(texts.length - 1, Math.round((start + wheel.by) / 40)))
    draw(place * 40, 200)
  })
  wheel.chosen = () => texts[place]
  return wheel
}
for (const cell of document.querySelectorAll('[data-name]')) {
  const { name } = cell.dataset
  const finish = (text) => {
    sent[name] = text
    cell.lastElementChild.textContent = text
    veil.style.display = 'none'
  }
  cell.addEventListener('click', () => {
    veil.style.display = 'block'
    if (name === 'degree') {
      veil.innerHTML = `<div class="sheet">${['专科', '本科', '硕士'].map((text) => `<div class="choice">${text}</div>`).join('')}</div>`
      for (const one of veil.querySelectorAll('.choice'))
        one.onclick = () => finish(one.textContent)
      return
    }
    veil.innerHTML =
      '<div class="sheet"><div class="tools"><b>取消</b><b>确定</b></div><div class="wheels"><div class="line"></div></div></div>'
    const own = wheels[name].map(turn)
    const [first, ...others] = own
    veil.querySelector('.wheels').append(first)
    if (name === 'end') setTimeout(() => first.after(...others), 400)
    else first.after(...others)
    const [cancel, done] = veil.querySelectorAll('b')
    cancel.onclick = () => (veil.style.display = 'none')
    done.onclick = () => finish(own.map((one) => one.chosen()).join(''))
  })
}
