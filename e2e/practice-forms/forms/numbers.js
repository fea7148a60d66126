// A date with a part for each number, a time between arrows, a switch with words for both of its
// states over its hidden box, and stars in two layers.
const sent = { birthday: {}, hour: 9, minute: 0, english: 0 }
window.answers = () => ({ ...sent, obey: document.querySelector('#obey').checked })
const part = (name, shown, least, most) =>
  `<span role=spinbutton contenteditable tabindex=0 aria-label=${name} aria-valuemin=${least} aria-valuemax=${most}>${shown}</span>`
const stars = '<i></i>'.repeat(5)
document.body.innerHTML = `
<style>
  .f { margin: 24px; display: flex; gap: 16px; align-items: center }
  .date, .time { border: 1px solid #999; padding: 4px 10px }
  .time { width: 80px; height: 20px; cursor: pointer }
  .clock { position: absolute; left: 120px; top: 110px; display: none; gap: 20px; padding: 12px; background: #fff; border: 1px solid #999; z-index: 2 }
  .clock div { display: grid; justify-items: center }
  .clock b { cursor: pointer; width: 20px; height: 16px; background: #ddd }
  .switch { width: 60px; height: 24px; overflow: hidden; position: relative; cursor: pointer }
  .switch div { display: flex; width: 90px; margin-left: -30px }
  .switch.on div { margin-left: 0 }
  .switch span { width: 30px; height: 24px; text-align: center; background: #ddd }
  .switch input { position: absolute; visibility: hidden }
  .stars { position: relative; cursor: pointer }
  .stars span { display: flex }
  .stars i { width: 20px; height: 20px; flex: none; border-radius: 10px; background: #ccc }
  .stars .full { position: absolute; top: 0; left: 0; width: 0; overflow: hidden }
  .stars .full i { background: #fa0 }
</style>
<div class=f><em>出生日期</em><span class=date>${part('年份', 'YYYY', 0, 9999)}/${part('月份', 'MM', 1, 12)}/${part('日期', 'DD', 1, 31)}</span></div>
<div class=f><em>面试时间</em><span class=time>请选择</span></div>
<div class=clock>${['hour', 'minute'].map((name) => `<div data-name=${name}><b></b><span></span><b></b></div>`).join('')}</div>
<div class=f><em>服从分配</em><div class=switch><div><span>是</span><span>&nbsp;</span><span>否</span><input type=checkbox id=obey></div></div></div>
<div class=f><em>英语水平</em><div class=stars><span>${stars}</span><span class=full>${stars}</span></div></div>`

for (const segment of document.querySelectorAll('[role=spinbutton]')) {
  let typed = ''
  segment.addEventListener('focus', () => (typed = ''))
  segment.addEventListener('beforeinput', (event) => event.preventDefault())
  segment.addEventListener('keydown', ({ key }) => {
    if (!/^\d$/.test(key)) return
    typed += key
    segment.textContent = typed
    sent.birthday[segment.ariaLabel] = Number(typed)
  })
}

const clock = document.querySelector('.clock')
const time = document.querySelector('.time')
const two = (number) => String(number).padStart(2, '0')
const draw = () => {
  for (const one of clock.children) one.children[1].textContent = two(sent[one.dataset.name])
}
time.onclick = () => {
  clock.style.display = 'flex'
  draw()
}
for (const one of clock.children) {
  const { name } = one.dataset
  const [step, most] = name === 'hour' ? [1, 24] : [5, 60]
  const turn = (by) => {
    sent[name] = (sent[name] + by + most) % most
    time.textContent = `${two(sent.hour)}:${two(sent.minute)}`
    draw()
  }
  one.firstElementChild.onclick = () => turn(step)
  one.lastElementChild.onclick = () => turn(-step)
}
document.addEventListener('mousedown', ({ target }) => {
  if (!clock.contains(target)) clock.style.display = 'none'
})

const toggle = document.querySelector('.switch')
toggle.onclick = () => {
  const box = toggle.querySelector('input')
  box.checked = !box.checked
  toggle.classList.toggle('on', box.checked)
}

const rating = document.querySelector('.stars')
rating.onclick = ({ clientX }) => {
  sent.english = Math.ceil((clientX - rating.getBoundingClientRect().x) / 20)
  rating.querySelector('.full').style.width = `${sent.english * 20}px`
}
