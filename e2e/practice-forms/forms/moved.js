// Two lists side by side: only what was moved to the right is sent, whatever is ticked on the left.
const cities = { left: ['北京', '上海', '广州', '杭州'], right: ['广州'] }
cities.left.splice(2, 1)
document.body.innerHTML = `
<style>
  section { margin: 16px 30px; display: flex; gap: 12px }
  .side { width: 180px; border: 1px solid #ccc }
  .side p { margin: 0; padding: 6px; border-bottom: 1px solid #ccc }
  .side ul { height: 120px; margin: 0; padding: 6px; overflow: auto; list-style: none }
  select { width: 140px }
</style>
<section><span>意向城市</span><div class="side"></div>
  <div><button type="button" disabled>&lt;</button><button type="button" disabled>&gt;</button></div>
<div class="side"></div></section>
<table><tr><td>可任职位</td><td><table><tr>
  <td><select multiple size="5"><option>会计</option><option>出纳</option><option>审计</option></select></td>
  <td><input type="button" value="全部 &gt;&gt;"><input type="button" value="&gt;"><input type="button" value="&lt;"></td>
  <td><select multiple size="5"></select></td>
</tr></table></td></tr></table>`
const [from, to] = document.querySelectorAll('select')
window.answers = () => ({ cities: cities.right, jobs: [...to.options].map(({ text }) => text) })

const [all, forth, back] = document.querySelectorAll('input[type=button]')
const move = (options, list) => list.append(...options)
all.onclick = () => move([...from.options], to)
forth.onclick = () => move([...from.selectedOptions], to)
back.onclick = () => move([...to.selectedOptions], from)

const sides = [...document.querySelectorAll('.side')]
const buttons = [...document.querySelectorAll('button')]
const chosenIn = (side) => [...side.querySelectorAll('li :checked')].map(({ value }) => value)
const box = (text, more = '') =>
  `<label><input type="checkbox" value="${text}">${text}${more}</label>`
function draw() {
  for (const [at, texts] of Object.values(cities).entries())
    sides[at].innerHTML =
      `<p>${box(at ? '已选' : '可选', ` 0/${texts.length}`)}</p>` +
      `<ul>${texts.map((text) => `<li>${box(text)}</li>`).join('')}</ul>`
  for (const button of buttons) button.disabled = true
}
draw()
document.addEventListener('change', () => {
  for (const [at, button] of buttons.entries())
    button.disabled = chosenIn(sides[1 - at]).length === 0
})
for (const [at, button] of buttons.entries())
  button.onclick = () => {
    const names = at ? ['left', 'right'] : ['right', 'left']
    const chosen = chosenIn(sides[1 - at])
    cities[names[0]] = cities[names[0]].filter((text) => !chosen.includes(text))
    cities[names[1]] = [...cities[names[1]], ...chosen]
    draw()
  }
